#pragma once

#include "builder/textassets/Authored.h"
#include "engine/data/Json.h"

#include <vector>

namespace Builder {

// The settings for a source from import files: those of its folders, the outermost first, then its own. Each overrides the ones before it,
// field by field.
struct ImportSettings {
    std::vector<Authored> files;

    // Returns all entries for a key such as "Texture2D" or "bundle". The last one has priority.
    std::vector<Authored> For(const std::string& key) const {
        std::vector<Authored> found;
        for (const Authored& file : files)
            if (file->contains(key)) found.push_back(file[key]);
        return found;
    }
    bool Has(const std::string& key) const { return !For(key).empty(); }
    // Returns a field that the importer itself needs. A value of the wrong type is reported later, when the fields are read.
    template <class T> T Get(const std::string& type, const std::string& field, T value) const {
        for (const Authored& fields : For(type)) value = Engine::Json::Get(*fields, field, value);
        return value;
    }
};

} // namespace Builder
