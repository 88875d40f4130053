#pragma once

#include "builder/bundles/Asset.h"
#include "builder/textassets/Authored.h"

#include <functional>
#include <map>

namespace Builder {

// An object of an asset as the importer describes it: with fields, as in text assets, and its data.
struct Described {
    std::string name;
    const Type* type;
    Authored fields;                // of a scene object: the content of a template's file
    std::string data;               // pixels, samples ...; see `TypeBuilder::Data`
    std::vector<Authored> settings; // further fields, which override the others
};

// All assets of a build, with the information that others need to refer to them.
struct AssetCatalog {
    struct Entry {
        std::string bundle;
        std::vector<std::pair<std::string, const Type*>> objects; // names and types, the main one first
        bool isBroken = false;                                    // its file has mistakes, so objects may be missing
    };
    std::map<std::string, Entry, std::less<>> assets; // by path
    bool areBundlesKnown = true;                      // false if the import settings have mistakes
    // Returns the content of an asset, for templates that are copied into others.
    std::function<std::vector<Described>(const std::string& asset)> describe;
};

} // namespace Builder
