/*
 * Merges the settings files into one JSON object and keeps overrides apart as text, because only
 * `Get` in the header knows the type to convert them to. An override wins over the files,
 * whichever was added first.
 */
#include "engine/platform/Settings.h"

#include "engine/data/Files.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"

#include <map>
#include <set>

namespace Engine {

Json::Value Settings::files = Json::Value::object();
static std::map<std::string, std::string, std::less<>> overrides;
static std::set<std::string, std::less<>> refused;

void Settings::Override(std::string_view assignment) {
    // Splits at the first equals sign, so a=b=c sets a to b=c. A later assignment to the same name
    // replaces the earlier one.
    const size_t end = assignment.find('=');
    overrides.insert_or_assign(std::string(assignment.substr(0, end)), std::string(assignment.substr(end + 1)));
}

const std::string* Settings::FindOverride(std::string_view name) {
    const auto found = overrides.find(name);
    // Points into the map, so it holds only until this override is replaced or cleared.
    return found == overrides.end() ? nullptr : &found->second;
}

std::optional<Json::Value> Settings::FindInFiles(std::string_view name) {
    const auto found = files.find(name);
    return found == files.end() ? std::nullopt : std::optional<Json::Value>(*found);
}

void Settings::Refuse(std::string_view name, const Json::Value& example) {
    if (refused.emplace(name).second) Debug::LogError(Format("[Settings] {0} has no effect. Write it like {0}={1}", name, example.dump()));
}

static Json::Value ReadFile(const std::filesystem::path& path) {
    if (!std::filesystem::is_regular_file(path)) return Json::Value::object();
    if (auto content = Json::Parse(Files::Read(path)); content && content->is_object()) return std::move(*content);
    Debug::LogError("[Settings]" + path.string() + " is no JSON object");
    return Json::Value::object();
}

// Merges nested objects, too: a file that sets only one key inside "screen" leaves the others
// there as they were.
void Settings::AddFile(const std::filesystem::path& path) { files.update(ReadFile(path), true); }

void Settings::AddPlayersFile(const std::filesystem::path& path) {
    const Json::Value content = ReadFile(path);
    // Other names in the file are ignored. Unlike in `AddFile`, each of these replaces its whole
    // section, so nested keys from earlier files are gone.
    for (const char* name : {"screen", "language", "display", "audio"})
        if (const auto found = content.find(name); found != content.end()) files[name] = *found;
}

void Settings::Clear() {
    files = Json::Value::object();
    overrides.clear();
    refused.clear();
}

} // namespace Engine
