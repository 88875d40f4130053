#pragma once

#include "builder/bundles/Asset.h"
#include "builder/textassets/Authored.h"

#include <functional>
#include <map>

namespace Builder {

// An object of an asset as an importer gives it: described like those of text assets, with its bytes.
struct Described {
    std::string name;
    const Type* type;
    Authored fields;                // of a scene object: what the file of a template holds
    std::string data;               // pixels, samples ...; see `TypeBuilder::Data`
    std::vector<Authored> settings; // further fields, which go over the others
};

// All assets of a build, as others refer to them.
struct AssetCatalog {
    struct Entry {
        std::string bundle;
        std::vector<std::pair<std::string, const Type*>> objects; // names and types, the main one first
    };
    std::map<std::string, Entry, std::less<>> assets; // by path
    // What an asset is made of, for templates that others copy in.
    std::function<std::vector<Described>(const std::string& asset)> describe;
};

} // namespace Builder
