/*
 * Sets up the pool of materials by handing AssetPoolOf its names, type and messages; other rules
 * keep their defaults.
 */
#include "assets/pools/MaterialPool.h"

namespace Kestrom {

ENGINE_DESCRIBE(MaterialPool) {}

MaterialPool::MaterialPool()
    : AssetPoolOf({.name = "MaterialPool",
                   .kind = "Material",
                   .type = &Material::StaticType(),
                   .notOfKind = "The asset {0} is not a Material.",
                   .loadedTwice = "The material {0} has been loaded."}) {}

} // namespace Kestrom
