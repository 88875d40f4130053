#pragma once

#include "builder/project/ImportSettings.h"

#include <filesystem>
#include <string>

namespace Builder {

struct Importer;
struct Project;

// A file on its way into the build.
struct Source {
    std::filesystem::path file;
    std::string name;   // below its root: "ui/Login.prefab"; of scripts as `require` knows them: "lib/startup.lua"
    std::string path;   // of the asset: "assets/ui/login.prefab"
    std::string bundle; // that holds it
    uint32_t scene = 0; // if it is one: as in `BundleFormat::AssetEntry`
    const Importer* importer = nullptr;
    ImportSettings settings;
    const Project* project = nullptr; // that it belongs to

    // All of a project by path, each with its bundle. Reads the import files on the way.
    static std::vector<Source> FindAll(const Project& project, bool withScriptTexts, Mistakes& mistakes);
};

} // namespace Builder
