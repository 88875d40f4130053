#pragma once

#include "engine/object/Type.h"

namespace Engine {

// The MD5 of a bundle's file. All zero if there is none.
struct Hash128 {
    std::array<uint8_t, 16> bytes = {};

    static Hash128 Parse(std::string_view digits); // all zero for anything but 32 hexadecimal digits
    std::string ToString() const;                  // 32 lower-case hexadecimal digits
    int GetHashCode() const;
    bool IsValid() const { return *this != Hash128(); }
    bool operator==(const Hash128&) const = default;
};

// Which bundles there are and which others each of them needs.
class AssetBundleManifest : public Object {
    ENGINE_TYPE(AssetBundleManifest, Object)

public:
    struct Bundle {
        std::string name;
        std::string hash;                      // 32 digits
        std::vector<std::string> dependencies; // direct ones, by name

        static void Describe(TypeBuilder<Bundle>& type);
    };
    std::vector<Bundle> bundles; // by name

    std::vector<std::string> GetAllAssetBundles() const;
    std::vector<std::string> GetAllAssetBundlesWithVariant() const { return {}; }
    Hash128 GetAssetBundleHash(std::string_view name) const;
    std::vector<std::string> GetAllDependencies(std::string_view name) const; // everything reachable, by name, never the bundle itself

private:
    const Bundle* Find(std::string_view name) const;
    void CheckStored() const; // names and hashes become paths
};

} // namespace Engine
