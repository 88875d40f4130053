/*
 * Reads an asset ID from text with a colon between bundle and asset, hashes it, and describes its
 * fields.
 */
#include "assets/AssetID.h"

#include "engine/object/text/Numbers.h"

namespace Kestrom {

AssetID AssetID::Parse(std::string_view text) {
    if (text.empty()) return {.lacksNames = true};
    const size_t colon = text.find(':');
    if (colon == text.npos) throw FormatError("Can not parse AssetID.");
    // Only the first colon splits: "a:b:c" gives "a" and "b:c".
    return {std::string(text.substr(0, colon)), std::string(text.substr(colon + 1))};
}

int AssetID::GetHashCode() const {
    const std::hash<std::string> hash;
    // The GUID is left out, so IDs that differ only there share a hash.
    return static_cast<int>(hash(bundleName) * 397 ^ hash(assetName));
}

void AssetID::Describe(TypeBuilder<AssetID>& type) {
    type.Field("bundleName", &AssetID::bundleName).Field("assetName", &AssetID::assetName).Field("assetGUID", &AssetID::assetGUID);
}

} // namespace Kestrom
