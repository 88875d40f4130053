#pragma once

#include "builder/textassets/Authored.h"

#include <filesystem>
#include <map>
#include <string>
#include <vector>

namespace Builder {

// The content of `project.json`.
struct Project {
    std::filesystem::path folder;
    Authored content; // as it is written, to report mistakes
    std::string company, product, version;
    std::vector<std::string> roots;                           // folders of sources; whatever lies in them is stored below "assets/"
    std::vector<std::string> scenes;                          // scenes that are built in; number 0 is the first
    std::vector<std::string> packaged = {"*"};                // patterns of bundles that ship with the client
    std::vector<std::string> enciphered;                      // patterns of packaged files that are stored under the key
    std::map<std::string, std::vector<std::string>> archives; // patterns of packaged bundles that ship inside of an archive
    std::map<std::string, std::string> copies;                // packaged file -> bundle that is also stored there
    std::map<std::string, json> settings;                     // for the client, in addition to the first three

    static Project Read(const std::filesystem::path& folder, Mistakes& mistakes);
};

// * in a pattern matches any text.
bool MatchesAny(const std::vector<std::string>& patterns, const std::string& name);

} // namespace Builder
