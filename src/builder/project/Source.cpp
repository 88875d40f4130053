/*
 * Finds the files that take part in a build and gives each a name, an asset path and a bundle.
 * `SourceFinder` walks the roots, hands import settings down from folder to folder, and skips
 * files without an importer. Scripts get their paths and bundles from `NameScript`, other files
 * get their bundles from `BundleOf`. `FindAll` then adds the socket scripts and, if wanted, the
 * scripts' texts. Only after that does it sort by path and drop doubles, so that the added sources
 * are covered too.
 */
#include "builder/project/Source.h"

#include "builder/importers/Importer.h"
#include "builder/project/Project.h"
#include "engine/content/BundleFormat.h"
#include "engine/data/Files.h"
#include "engine/object/Type.h"
#include "engine/object/text/Text.h"

#include <algorithm>

namespace Builder {

namespace fs = std::filesystem;
using namespace Engine;

namespace {

// Scripts have paths and bundles of their own. `name` becomes their name for `require`.
bool NameScript(Source& source) {
    // "Game/Lua/Lib/Startup.lua" gets the name "Lib/Startup.lua", the path
    // "assets/game/luabundlejit64/lib/startup.lua.bytes" and the bundle "luajit64/lib". The name
    // keeps its case, while path and bundle are in lower case. A script right in Game/Lua goes to
    // "luajit64/main", and one from Lua/ to "luajit64/base".
    const std::string below = ToLower(source.name);
    if (below.starts_with("game/lua/"))
        source.name = source.name.substr(9);
    else if (below.starts_with("lua/"))
        source.name = "base/" + source.name.substr(4);
    else
        return false;
    const size_t folder = source.name.find('/');
    source.path = "assets/game/luabundlejit64/" + ToLower(source.name) + ".bytes";
    source.bundle = "luajit64/" + (folder == std::string::npos ? "main" : ToLower(source.name.substr(0, folder)));
    return true;
}

// Returns the authored name of a bundle, such as "actors/role/{name}_prefab". The nearest import file counts.
std::string AuthoredBundle(const Source& source) {
    const std::vector<Authored> entries = source.settings.For("bundle");
    if (entries.empty()) return "";
    if (!entries.back()->is_string()) return entries.back().Error("expected the name of a bundle"), "";
    // For Hero.prefab, the pattern "actors/role/{name}_prefab" gives "actors/role/hero_prefab". A
    // bad name is reported but still returned.
    const std::string name = ToLower(Replace(entries.back()->get<std::string>(), "{name}", source.file.stem().string()));
    if (!Files::IsSafeName(name) || name.ends_with('/')) entries.back().Error("\"" + name + "\" is no name for a bundle");
    return name;
}

// Finds the sources of one root.
class SourceFinder {
public:
    SourceFinder(const Project& project, Mistakes& mistakes, std::vector<Source>& sources)
        : project(project), mistakes(mistakes), sources(sources) {}

    // `settings` is a copy, so what a folder adds reaches its own files and subfolders but not its
    // siblings.
    void Walk(const fs::path& folder, const std::string& name, ImportSettings settings) {
        AddSettings(folder / "folder.import", settings);
        std::vector<fs::directory_entry> entries(fs::directory_iterator(folder), {});
        // The file system lists entries in no fixed order. Sorting them makes the order of the
        // sources the same in each build.
        std::ranges::sort(entries);
        for (const fs::directory_entry& entry : entries) {
            const std::string entryName = name + entry.path().filename().string();
            if (entry.is_directory())
                Walk(entry.path(), entryName + "/", settings);
            else if (const Importer* importer = Importer::For(entry.path()))
                Add(entry.path(), entryName, importer, settings);
        }
    }

private:
    const Project& project;
    Mistakes& mistakes;
    std::vector<Source>& sources;

    void AddSettings(const fs::path& file, ImportSettings& settings) {
        if (!fs::exists(file)) return;
        const Authored content = Authored::Parse(file, Files::Read(file), mistakes);
        if (content->is_null()) return; // a syntax error, already reported
        if (!content->is_object()) return content.Error("expected { \"Type\": { fields } }");
        // A wrong key is an error, but the file's other entries still count.
        for (const auto& [key, unused] : content->items())
            if (!Type::Find(key) && key != "bundle" && key != "sprites" && key != "clips" && key != "materials")
                content[key].Error("is neither a type nor a setting");
        settings.files.push_back(content);
    }

    void Add(const fs::path& file, const std::string& name, const Importer* importer, ImportSettings settings) {
        // The file's own settings, such as those in "Login.prefab.import", come last and so
        // override those of its folders.
        AddSettings(file.string() + ".import", settings);
        Source source{file, name, "assets/" + ToLower(name), "", 0, importer, std::move(settings), &project};
        // `NameScript` also sets the bundle of a script, so `BundleOf` is not asked for one below.
        // A script that it refuses is left out of the build.
        if (source.path.ends_with(".lua") && !NameScript(source))
            return mistakes.Warning({file.string(), 0, "only scripts in Game/Lua can be found by `require`"});
        if (source.bundle.empty()) source.bundle = BundleOf(source);
        source.scene = SceneOf(name);
        sources.push_back(std::move(source));
    }

    uint32_t SceneOf(const std::string& name) const {
        const auto scene = std::ranges::find(project.scenes, name);
        // The first of the project's scenes gets 1, the second 2, and whatever is not in the list
        // gets `OtherScene`.
        return scene == project.scenes.end() ? BundleFormat::AssetEntry::OtherScene
                                             : 1 + static_cast<uint32_t>(scene - project.scenes.begin());
    }

    // The first rule that fits wins, so an import file can't move a built-in scene or what lies in
    // Resources. Without an authored bundle, "ui/login/Panel.prefab" goes to "ui_login", and a
    // file right in its root to "main".
    std::string BundleOf(const Source& source) const {
        const std::string below = ToLower(source.name);
        if (below.starts_with("resources/") || std::ranges::count(project.scenes, source.name)) return "resources";
        if (const std::string authored = AuthoredBundle(source); !authored.empty()) return authored;
        if (below.ends_with(".scene")) return "scenes/map/" + ToLower(source.file.stem().string());
        const size_t folder = below.rfind('/');
        return folder == std::string::npos ? "main" : Replace(below.substr(0, folder), "/", "_");
    }
};

// Adds the scripts of LuaSocket, which belong to the base scripts.
void AddSocketScripts(std::vector<Source>& sources) {
    const fs::path folder = "/usr/share/lua/5.1";
    for (const std::string name :
         {"ltn12", "mime", "socket", "socket/ftp", "socket/headers", "socket/http", "socket/smtp", "socket/tp", "socket/url"})
        sources.push_back({.file = folder / (name + ".lua"),
                           .name = name + ".lua",
                           .path = "assets/game/luabundlejit64/" + name + ".lua.bytes",
                           .bundle = "luajit64/base",
                           .importer = Importer::For("x.lua")});
}

// Adds the scripts' texts for developers, in bundles that only the server has.
void AddScriptTexts(std::vector<Source>& sources) {
    // The count is taken before the loop, which appends to the same vector. Each text starts as a
    // copy, because appending may move the elements.
    for (size_t i = 0, count = sources.size(); i < count; ++i) {
        Source text = sources[i];
        if (!text.bundle.starts_with("luajit64/")) continue;
        text.path = Replace(text.path, "/luabundlejit64/", "/luabundle/");
        text.bundle = Replace(text.bundle, "luajit64/", "lua/");
        text.importer = Importer::For("x.bytes");
        sources.push_back(std::move(text));
    }
}

} // namespace

std::vector<Source> Source::FindAll(const Project& project, bool withScriptTexts, Mistakes& mistakes) {
    std::vector<Source> sources;
    // Taken before the walk, so that mistakes in import files don't suppress the check for missing
    // scenes. Errors that were there before do.
    const bool isProjectValid = mistakes.ErrorCount() == 0;
    for (size_t i = 0; i < project.roots.size(); ++i) {
        const fs::path root = project.folder / project.roots[i];
        if (!fs::is_directory(root)) // whatever refers to it would seem wrong
            throw std::runtime_error(project.content["roots"][i].Describe("there is no folder " + project.roots[i]).Text());
        SourceFinder(project, mistakes, sources).Walk(root, "", {});
    }
    for (size_t i = 0; i < project.scenes.size() && isProjectValid; ++i)
        if (!std::ranges::count(sources, project.scenes[i], &Source::name))
            project.content["scenes"][i].Error("there is no scene " + project.scenes[i]);
    if (std::ranges::any_of(sources, [](const Source& source) { return source.bundle == "luajit64/base"; }))
        AddSocketScripts(sources);
    else if (!project.scenes.empty() && mistakes.ErrorCount() == 0)
        mistakes.Warning({project.folder / "project.json", 0, "the roots lack the folder \"content\", which comes with the client"});
    if (withScriptTexts) AddScriptTexts(sources);

    // The sort is stable, so of two sources with the same path, the one found first stays in
    // front. It is kept, and the later one gets the error.
    std::ranges::stable_sort(sources, {}, &Source::path);
    for (size_t i = 1; i < sources.size(); ++i)
        if (sources[i].path == sources[i - 1].path)
            mistakes.Error(sources[i].file.string(), 0, "has the same path as " + sources[i - 1].file.string());
    const auto again = std::ranges::unique(sources, {}, &Source::path);
    sources.erase(again.begin(), again.end());
    return sources;
}

} // namespace Builder
