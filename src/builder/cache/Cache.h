#pragma once

#include "builder/Mistakes.h"

#include <filesystem>
#include <map>
#include <mutex>
#include <string>
#include <vector>

namespace Builder {

// Returns a digest of 32 digits.
std::string KeyOf(std::string_view text);

// Digests of source files. If size and time are those of the last build, the file isn't read again. Any thread may use it.
class FileDigests {
public:
    std::string Of(const std::string& path); // of a folder: the digest of its names; "" if it can't be read

private:
    struct Entry {
        uint64_t size = 0;
        int64_t time = 0;
        std::string digest;

        static void Transfer(auto& self, auto& stream) { stream(self.size, self.time, self.digest); }
    };
    std::map<std::string, Entry> entries;
    bool isChanged = false;
    std::mutex lock;
    friend struct Cache;
};

// Data from the last build, so that this one only does what has changed.
struct Cache {
    // The result of importing a source. The keys are digests of everything on which it depends.
    struct Asset {
        std::string importKey;                                    // of its description: files and settings
        std::string key;                                          // of the asset, which has this name in the cache's folder
        std::vector<std::string> files;                           // read on the way, the source first
        std::vector<std::string> lookUps;                         // paths of assets that it refers to, or wants to
        std::vector<std::string> templates;                       // paths of assets that were copied into it
        std::vector<std::string> links;                           // the ones among them that must be loaded with it
        std::vector<std::string> types;                           // of its objects and their parts
        std::vector<std::pair<std::string, std::string>> objects; // name and type, for assets that refer to it
        std::vector<Mistake> warnings;                            // repeated in each build
        bool hasLevels = false;                                   // see `Builder::Asset`

        static void Transfer(auto& self, auto& stream) {
            stream(self.importKey, self.key, self.files, self.lookUps, self.templates, self.links, self.types, self.objects, self.warnings,
                   self.hasLevels);
        }
    };
    struct Output {
        std::string key; // digest of what it is made from
        uint64_t size = 0;
        std::string hash;

        static void Transfer(auto& self, auto& stream) { stream(self.key, self.size, self.hash); }
    };

    std::filesystem::path folder;
    FileDigests files;
    std::map<std::string, Asset> assets;   // by path
    std::map<std::string, Output> outputs; // by path below the folder of all outputs

    bool isChanged = false; // set it after changing the lists above

    explicit Cache(std::filesystem::path folder);
    void Save(); // also deletes what no asset uses any more
};

} // namespace Builder
