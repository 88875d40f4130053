/*
 * Small helpers for engine assets: a version text for a bundle manifest, an alpha test by texture
 * format and a copy of a mesh.
 */
#include "core/extensions/AssetExtensions.h"

#include "engine/object/text/Format.h"

#include <algorithm>

namespace Kestrom {

std::string AssetBundleManifestExtension::CalculateVersion(const AssetBundleManifest& manifest) {
    // Each hash is mixed in after a multiplication, so the order of names counts. A single hash of
    // 1 gives 397 * 397 ^ 1 = 157608, written as "267A8".
    uint32_t version = 397;
    for (const auto& names : {manifest.GetAllAssetBundles(), manifest.GetAllAssetBundlesWithVariant()})
        for (const std::string& name : names)
            version = version * 397 ^ static_cast<uint32_t>(manifest.GetAssetBundleHash(name).GetHashCode());
    return ToText(version, "X4");
}

bool Texture2DExtensions::HasAlpha(const Texture2D& texture) {
    // Must stay in ascending order for the binary search.
    constexpr int formats[] = {1, 2, 4, 5, 12, 13, 14, 17, 20, 24, 25, 29, 31, 33, 46, 47, 48, 49, 50, 51, 52, 53};
    return std::ranges::binary_search(formats, static_cast<int>(texture.format));
}

Ref<Mesh> MeshExtensions::Duplicate(const Mesh& mesh) {
    const Ref<Mesh> copy = New<Mesh>(mesh);
    copy->name = mesh.name + " (Clone)";
    return copy;
}

} // namespace Kestrom
