#pragma once

#include "builder/cache/Cache.h"
#include "builder/project/Source.h"

#include <set>

namespace Builder {

// A bundle of the build and its file.
struct Bundle {
    std::string name;
    std::vector<const Source*> sources;
    std::set<std::string> needs; // names of the bundles that it refers to
    bool isOfLevels = false;     // it holds the levels of its sources, see `Asset`
    Cache::Output file;

    static constexpr const char* resources = "resources"; // always open, so it is in no list

    bool IsResources() const { return name == resources; }
    bool IsForDevelopers() const { return name.starts_with("lua/"); }
    bool IsScript() const { return name.starts_with("luajit64/") || IsForDevelopers(); }
    std::string ListFolder() const { return IsScript() ? "LuaAssetBundle/" : ""; }
    // The path below the folder of all outputs.
    std::string Path() const { return IsResources() ? "package/resources" : "server/" + ListFolder() + name; }
};

} // namespace Builder
