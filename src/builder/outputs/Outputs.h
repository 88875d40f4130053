#pragma once

#include "builder/cache/Cache.h"

#include <functional>
#include <set>

namespace Builder {

// The folder with the builder's results. A file is only written if its sources have changed since the last build.
class Outputs {
public:
    Outputs(std::filesystem::path folder, Cache& cache) : folder(std::move(folder)), cache(cache) {}

    // `key` is a digest of everything on which the content depends.
    const Cache::Output& Put(const std::string& path, const std::string& key, const std::function<std::string()>& make);
    const Cache::Output& Put(const std::string& path, const std::string& content);
    const Cache::Output& Get(const std::string& path) const { return cache.outputs.at(path); }
    std::string Read(const std::string& path) const;
    std::set<std::string> PathsBelow(const std::string& subfolder) const; // of files put by this build: "AssetBundle/version.txt"
    void RemoveOthers();                                                  // deletes files that are no longer part of the build

private:
    std::filesystem::path folder;
    Cache& cache;
    std::set<std::string> present;
};

} // namespace Builder
