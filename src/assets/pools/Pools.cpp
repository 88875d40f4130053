/*
 * Drives the pools together, once a frame and at the end of a game. Instances go first in both
 * cases, because their caches hold handles to templates, which the pool of templates can only let
 * go afterwards. The queues take part in the step alone.
 */
#include "assets/pools/Pools.h"

#include "assets/pools/FontPool.h"
#include "assets/pools/InstantiateQueue.h"
#include "assets/pools/MaterialPool.h"
#include "assets/pools/PrefabPool.h"
#include "assets/pools/SceneObjectPool.h"
#include "assets/pools/ScriptablePool.h"
#include "assets/pools/SpritePool.h"
#include "assets/pools/TexturePool.h"

namespace Kestrom {

template <class F> static void ForEachAssetPool(F call) {
    call(PrefabPool::Instance()); // templates before what they use
    call(SpritePool::Instance());
    call(TexturePool::Instance());
    call(FontPool::Instance());
    call(MaterialPool::Instance());
    call(ScriptablePool::Instance());
}

void Pools::Step() {
    SceneObjectPool::Instance().Step();
    ForEachAssetPool([](AssetPool& pool) { pool.Step(); });
    InstantiateQueue::StepAll();
}

void Pools::Forget() {
    SceneObjectPool::Instance().Clear();
    ForEachAssetPool([](AssetPool& pool) { pool.Forget(); });
}

} // namespace Kestrom
