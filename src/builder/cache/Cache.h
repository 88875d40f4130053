#pragma once

#include "builder/Mistakes.h"

#include <filesystem>
#include <map>
#include <mutex>
#include <string>
#include <vector>

namespace Builder {

// 32 digits that tell one text from another.
std::string KeyOf(std::string_view text);

// Digests of source files. Files of the same size and time as in the last build are not read again. Any thread.
class FileDigests {
public:
    std::string Of(const std::string& path); // of a folder's names; "" if it cannot be read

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

// What the last build left behind, so that this one does only what changed.
struct Cache {
    // What a source became. The keys are digests of all that this depends on.
    struct Asset {
        std::string importKey;                                    // of its description: files and settings
        std::string key;                                          // of the asset, which lies under this name in the cache's folder
        std::vector<std::string> files;                           // read on the way, the source first
        std::vector<std::string> lookUps;                         // paths of assets that it refers to, or wants to
        std::vector<std::string> templates;                       // paths of assets that were copied into it
        std::vector<std::string> links;                           // of these, the ones that have to be loaded with it
        std::vector<std::string> types;                           // of its objects and their parts
        std::vector<std::pair<std::string, std::string>> objects; // name and type, for those who refer to it
        std::vector<Mistake> warnings;                            // that each build repeats
        bool hasLevels = false;                                   // see `Builder::Asset`

        static void Transfer(auto& self, auto& stream) {
            stream(self.importKey, self.key, self.files, self.lookUps, self.templates, self.links, self.types, self.objects, self.warnings,
                   self.hasLevels);
        }
    };
    struct Output {
        std::string key; // digest of what it was made from
        uint64_t size = 0;
        std::string hash;

        static void Transfer(auto& self, auto& stream) { stream(self.key, self.size, self.hash); }
    };

    std::filesystem::path folder;
    FileDigests files;
    std::map<std::string, Asset> assets;   // by path
    std::map<std::string, Output> outputs; // by path below the folder of all outputs

    bool isChanged = false; // whoever changes the lists above says so

    explicit Cache(std::filesystem::path folder);
    void Save(); // and deletes what no asset uses any more
};

} // namespace Builder
