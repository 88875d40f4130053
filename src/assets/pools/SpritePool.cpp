/*
 * Configures the pool of Sprite assets and, once it is constructed, hooks it into Sprite so that
 * shown sprites are retained through the pool.
 */
#include "assets/pools/SpritePool.h"

namespace Kestrom {

ENGINE_DESCRIBE(SpritePool) {}

SpritePool::SpritePool()
    : AssetPoolOf({.name = "SpritePool",
                   .kind = "Sprite",
                   .type = &Sprite::StaticType(),
                   .notOfKind = "The asset {0} is not a Sprite.",
                   .loadedTwice = "The sprite {0} has been loaded.",
                   .freedTwice = "[SpriteCache] referenceCount is error {0} {1}",
                   .endings = {".png"},
                   .loadsAtOnce = 4,
                   .isRealTime = false,
                   .sweepInterval = 1,
                   .unloadsPerSweep = 5}) {
    // The hook captures nothing and looks the pool up through Instance() each time it runs. The
    // Ref it returns carries the result of Retain, so whoever shows the sprite holds on to it
    // through that value.
    Sprite::keep = [](Sprite* shown) { return Ref<Sys::Object>(Instance().Retain(shown)); };
}

} // namespace Kestrom
