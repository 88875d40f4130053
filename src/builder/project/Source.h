#pragma once

#include "builder/project/ImportSettings.h"

#include <filesystem>
#include <string>

namespace Builder {

struct Importer;
struct Project;

// A file that is part of the build.
struct Source {
    std::filesystem::path file;
    std::string name;   // below its root: "ui/Login.prefab"; of scripts as `require` knows them: "lib/startup.lua"
    std::string path;   // of the asset: "assets/ui/login.prefab"
    std::string bundle; // that holds it
    uint32_t scene = 0; // if it is one: as in `BundleFormat::AssetEntry`
    const Importer* importer = nullptr;
    ImportSettings settings;
    const Project* project = nullptr; // that it belongs to

    // Finds all sources of a project, sorted by path, each with its bundle. This also reads the import files.
    static std::vector<Source> FindAll(const Project& project, bool withScriptTexts, Mistakes& mistakes);
};

} // namespace Builder
