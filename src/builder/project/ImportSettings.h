#pragma once

#include "builder/textassets/Authored.h"
#include "engine/data/Json.h"

#include <vector>

namespace Builder {

// What import files say about a source: those of its folders, the outermost first, then its own. Each goes over the ones before it, field
// by field.
struct ImportSettings {
    std::vector<Authored> files;

    // All that is said under a key, like "Texture2D" or "bundle"; the last one counts most.
    std::vector<Authored> For(const std::string& key) const {
        std::vector<Authored> found;
        for (const Authored& file : files)
            if (file->contains(key)) found.push_back(file[key]);
        return found;
    }
    bool Has(const std::string& key) const { return !For(key).empty(); }
    // A field that the importer itself has to know. What is no T is reported once the fields are read.
    template <class T> T Get(const std::string& type, const std::string& field, T value) const {
        for (const Authored& fields : For(type)) value = Engine::Json::Get(*fields, field, value);
        return value;
    }
};

} // namespace Builder
