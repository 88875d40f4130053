#pragma once

#include "engine/graphics/Material.h"
#include "render/looks/ShaderKeywords.h"

namespace Kestrom {

// Variants of materials: copies with another queue or further keywords. Equal requests get the same variant, which lives as long as
// something is drawn with it.
struct RendererMaterialCache {
    static Ref<Material> GetMaterial(const Material& source, int renderQueue, ShaderKeywords keywords); // queue -1: the material's own
};

} // namespace Kestrom
