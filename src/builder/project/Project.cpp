/*
 * Reads `project.json` into a `Project` and matches names against its patterns. Each known key
 * fills one member, an unknown key is an error, and a member whose key is absent or has a value of
 * the wrong type keeps its default.
 */
#include "builder/project/Project.h"

#include "core/host/SettingNames.h"
#include "engine/data/Files.h"

#include <fnmatch.h>

#include <algorithm>

namespace Builder {

namespace fs = std::filesystem;

template <class T> static void ReadMember(const Authored& value, T& to) {
    try {
        to = value->get<T>();
    } catch (const json::type_error& error) {
        // The exception's text starts with a tag, as in "[json.exception.type_error.302] type must
        // be string, but is number". Only what follows "] " is reported, at the place of the
        // value.
        value.Error(std::string_view(error.what()).substr(std::string_view(error.what()).find("] ") + 2));
    }
}

Project Project::Read(const fs::path& folder, Mistakes& mistakes) {
    const fs::path file = folder / "project.json";
    if (!fs::exists(file)) throw std::runtime_error("there is no " + file.string());
    Project project{folder, Authored::Parse(file, Engine::Files::Read(file), mistakes)};
    const Authored& content = project.content;
    for (const auto& [key, unused] : content->items()) {
        const Authored value = content[key];
        if (key == "company")
            ReadMember(value, project.company);
        else if (key == "product")
            ReadMember(value, project.product);
        else if (key == "version")
            ReadMember(value, project.version);
        else if (key == "roots")
            ReadMember(value, project.roots);
        else if (key == "scenes")
            ReadMember(value, project.scenes);
        else if (key == "packaged")
            ReadMember(value, project.packaged);
        else if (key == "enciphered")
            ReadMember(value, project.enciphered);
        else if (key == "archives")
            ReadMember(value, project.archives);
        else if (key == "copies")
            ReadMember(value, project.copies);
        else if (key == "settings") {
            ReadMember(value, project.settings);
            // An unknown name is only worth a warning: the setting stays and is still passed on.
            for (const auto& [name, unused] : project.settings)
                if (const std::string mistake = Client::SettingNames::WhyUnknown(name); !mistake.empty()) value[name].Warning(mistake);
        } else
            value.Error("is no part of a project");
    }
    return project;
}

bool MatchesAny(const std::vector<std::string>& patterns, const std::string& name) {
    return std::ranges::any_of(patterns, [&](const std::string& pattern) { return fnmatch(pattern.c_str(), name.c_str(), 0) == 0; });
}

} // namespace Builder
