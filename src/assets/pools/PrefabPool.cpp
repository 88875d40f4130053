/*
 * Makes instances of templates and ties the two together. Each instance gets a
 * PrefabReferenceHolder with a handle to its template, and the handle goes when the holder is
 * destroyed. A PoolStrategy on the template replaces the pool's delay for unloading.
 */
#include "assets/pools/PrefabPool.h"

#include "assets/pools/PoolStrategy.h"
#include "assets/pools/SceneObjectCache.h"
#include "engine/scene/AfterCopy.h"
#include "engine/scene/Instantiate.h"

namespace Kestrom {

ENGINE_DESCRIBE(PrefabPool) {}
ENGINE_DESCRIBE(PrefabReferenceHolder) {
    type.OnePerObject();
    // Leaves out `cache`, since no cache has counted the copy as handed out, and its end must not
    // count back.
    CopyNotes(&PrefabReferenceHolder::prefab); // copies of instances need it, too
}

// Authors use it to mark templates inside of others.
class NestedPrefab : public Component {
    ENGINE_TYPE(NestedPrefab, Component)
};
ENGINE_DESCRIBE(NestedPrefab) {}
ENGINE_DESCRIBE(PoolStrategy) {
    type.Field("prefabReleaseAfterFree", &PoolStrategy::prefabReleaseAfterFree)
        .Field("instanceReleaseAfterFree", &PoolStrategy::instanceReleaseAfterFree)
        .Field("instancePoolCount", &PoolStrategy::instancePoolCount);
}

PrefabPool::PrefabPool()
    : AssetPoolOf({.name = "PrefabPool",
                   .kind = "Prefab",
                   .type = &SceneObject::StaticType(),
                   .notOfKind = "This asset: {0} is not a SceneObject",
                   .loadedTwice = "The prefab {0} has been loaded.",
                   .freedTwice = "[PrefabCache] referenceCount is error {0} {1}",
                   .endings = {".prefab"},
                   .loadsAtOnce = 1,
                   .isRealTime = false,
                   .sweepInterval = 1,
                   .unloadsPerSweep = 5}) {}

// The cast relies on this pool holding nothing but SceneObjects. Null stands for an entry without
// an asset at the moment.
static const PoolStrategy* StrategyOf(const Engine::Object* prefab) {
    return prefab ? static_cast<const SceneObject*>(prefab)->GetComponent<PoolStrategy>() : nullptr;
}

float PrefabPool::ReleaseDelay(const Engine::Object& prefab) const {
    const PoolStrategy* strategy = StrategyOf(&prefab);
    // With an untouched strategy this gives 60 seconds; after SetDefaultReleaseAfterFree the entry
    // has 30 instead.
    return strategy ? strategy->instanceReleaseAfterFree : rules.releaseAfterFree;
}

void PrefabPool::SetDefaultReleaseAfterFree(float seconds) {
    AssetPoolOf::SetDefaultReleaseAfterFree(seconds);
    // Comes after the base call, so a strategy's value wins over `seconds`.
    for (const auto& [id, entry] : entries)
        if (const PoolStrategy* strategy = StrategyOf(entry->asset.Get())) entry->releaseAfterFree = strategy->prefabReleaseAfterFree;
}

Ref<SceneObject> PrefabPool::Instantiate(SceneObject* prefab, Transform* parent) {
    if (!ObjectHeader::IsAlive(prefab)) {
        logger.LogError("Try to Instantiate a null Prefab.");
        return nullptr;
    }
    Ref<SceneObject> instance = Engine::Instantiate(Ref<SceneObject>(prefab), parent);
    // The template may carry a holder itself, for instance if it is an instance too, so an
    // existing one is reused and its handle replaced.
    if (instance) instance->GetOrAddComponent<PrefabReferenceHolder>()->prefab = Retain(prefab);
    return instance;
}

PrefabReferenceHolder::~PrefabReferenceHolder() {
    // PutBack clears `cache` first, so this counts only instances destroyed while in use. The
    // cache itself may also be gone by then.
    if (cache) cache->CountBack();
}

} // namespace Kestrom
