#pragma once

#include "engine/content/AssetBundleManifest.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/geometry/Mesh.h"

namespace Kestrom {

namespace AssetBundleManifestExtension {
std::string CalculateVersion(const AssetBundleManifest& manifest); // changes with the content of any bundle
}

namespace Texture2DExtensions {
bool HasAlpha(const Texture2D& texture);
}

namespace MeshExtensions {
Ref<Mesh> Duplicate(const Mesh& mesh);
}

} // namespace Kestrom
