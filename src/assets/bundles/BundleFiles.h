#pragma once

#include "engine/content/AssetBundleManifest.h"

#include <set>

namespace Kestrom {

// Finds the files of bundles on this device: downloaded ones have a folder of their own, the others are packaged files. They are named
// "<bundle>-<hash>". Without a valid hash, the name is that of the bundle alone, as for the manifest's bundle.
class BundleFiles {
public:
    BundleFiles(); // reads the list of packaged files and raises if there is none

    const std::string& GetFolder() const { return folder; } // made by whoever writes there first
    // Returns the path for a downloaded file, or "" if the name leads out of the folder.
    std::string GetCachePath(const std::string& bundleName, const Hash128& hash = {}) const;

    // Returns the file to open, or "" if there is none.
    std::string GetLocalPath(const std::string& bundleName, const Hash128& hash = {}) const;
    std::string GetLocalPathIgnoreHash(const std::string& bundleName, const Hash128& hash) const; // else one with any other hash
    bool ExistedInStreaming(std::string filePath) const;                                          // among the packaged files

    bool DeleteCache(const std::string& bundleName, const Hash128& hash = {}) const; // false if it was not there
    void ClearCache() const;

    // The version of the content, as text.
    std::string LoadVersion() const;
    void SaveVersion(std::string_view version) const;

private:
    const std::string folder;
    std::set<std::string, std::less<>> packagedFiles;
};

} // namespace Kestrom
