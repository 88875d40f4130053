/*
 * Sets up the pool of fonts by handing AssetPoolOf its names, type and messages; other rules keep
 * their defaults.
 */
#include "assets/pools/FontPool.h"

namespace Kestrom {

ENGINE_DESCRIBE(FontPool) {}

FontPool::FontPool()
    : AssetPoolOf({.name = "FontPool",
                   .kind = "Font",
                   .type = &Font::StaticType(),
                   .notOfKind = "The asset {0} is not a Font.",
                   .loadedTwice = "The font {0} has been loaded."}) {}

} // namespace Kestrom
