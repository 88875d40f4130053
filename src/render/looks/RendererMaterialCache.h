#pragma once

#include "engine/graphics/Material.h"
#include "render/looks/ShaderKeywords.h"

namespace Kestrom {

// Variants of materials: copies with another queue or further keywords. Who asks for the same gets the same one, which lives as long as
// something is drawn with it.
struct RendererMaterialCache {
    static Ref<Material> GetMaterial(const Material& source, int renderQueue, ShaderKeywords keywords); // queue -1: the material's own
};

} // namespace Kestrom
