/*
 * Sets up the pool of ScriptableObject assets by handing AssetPoolOf a name, the accepted type and
 * its error texts; settings not listed keep their defaults.
 */
#include "assets/pools/ScriptablePool.h"

namespace Kestrom {

ENGINE_DESCRIBE(ScriptablePool) {}

// Designated initializers must follow the order in which the fields are declared, so a new setting
// has to go in at its proper place.
ScriptablePool::ScriptablePool()
    : AssetPoolOf({.name = "ScriptablePool",
                   .kind = "ScriptableObject",
                   .type = &ScriptableObject::StaticType(),
                   .notOfKind = "The asset {0} is not a ScriptableObject.",
                   .loadedTwice = "The scriptable object {0} has been loaded."}) {}

} // namespace Kestrom
