#pragma once

#include "engine/data/PackagedFiles.h"

#include <set>

namespace Kestrom {

// The read-only files that ship with the client, by paths such as "AssetBundle/version.txt".
struct StreamingAssets {
    static std::string ReadAllText(const std::string& path); // all of them are ASCII; other characters read as "?". Raises if there is none
    static bool Existed(const std::string& path) { return Engine::PackagedFiles::Exists(path); } // folders, too
    static std::set<std::string> GetFilesInDir(const std::string& folder);                       // with its sub-folders
};

} // namespace Kestrom
