/*
 * Declares the singleton pool of materials, which adds little but a constructor to AssetPoolOf.
 */
#pragma once

#include "assets/pools/AssetPool.h"
#include "engine/graphics/Material.h"

namespace Kestrom {

class MaterialPool : public AssetPoolOf<MaterialPool, Material> {
    ENGINE_TYPE(MaterialPool, Singleton<MaterialPool>)
public:
    MaterialPool();
};

} // namespace Kestrom
