#pragma once

#include "engine/object/Type.h"

namespace Kestrom {

// Names an asset by its bundle and its name in there. Content has the path of a source instead; the builder derives both from it.
struct AssetID {
    std::string bundleName, assetName;
    std::string assetGUID;   // stored with content, never needed
    bool lacksNames = false; // has none at all, which is not the same as empty ones

    static AssetID Parse(std::string_view text); // "bundle:asset"; without names for "", raises without a colon

    bool IsEmpty() const { return bundleName.empty() || assetName.empty(); }
    std::string ToString() const { return bundleName + ": " + assetName; }
    bool operator==(const AssetID& other) const {
        return bundleName == other.bundleName && assetName == other.assetName && lacksNames == other.lacksNames;
    }
    int GetHashCode() const;

    static void Describe(TypeBuilder<AssetID>& type);
};

} // namespace Kestrom

template <> struct std::hash<Kestrom::AssetID> {
    size_t operator()(const Kestrom::AssetID& id) const { return static_cast<size_t>(id.GetHashCode()); }
};
