#pragma once

#include "builder/cache/Cache.h"

#include <functional>
#include <set>

namespace Builder {

// The folder of all that the builder hands out. A file is written only if what it is made from has changed since the last build.
class Outputs {
public:
    Outputs(std::filesystem::path folder, Cache& cache) : folder(std::move(folder)), cache(cache) {}

    // The key is a digest of all that the content depends on.
    const Cache::Output& Put(const std::string& path, const std::string& key, const std::function<std::string()>& make);
    const Cache::Output& Put(const std::string& path, const std::string& content);
    const std::string& HashOf(const std::string& path) const { return cache.outputs.at(path).hash; }
    std::string Read(const std::string& path) const;
    std::set<std::string> PathsBelow(const std::string& subfolder) const; // of files put by this build: "AssetBundle/version.txt"
    void RemoveOthers();                                                  // files that the build does not hand out any more

private:
    std::filesystem::path folder;
    Cache& cache;
    std::set<std::string> present;
};

} // namespace Builder
