/*
 * Keeps the instances of one template for reuse. Spawn takes an idle instance or has a new one
 * made, and HandOut marks it as belonging to this cache and counts it. PutBack undoes both and
 * keeps the instance idle or destroys it; DestroyIdle later removes those that have waited too
 * long.
 */
#include "assets/pools/SceneObjectCache.h"

#include "assets/pools/InstantiateQueue.h"
#include "assets/pools/PoolStrategy.h"
#include "assets/pools/PrefabPool.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/LoadedScene.h"

namespace Kestrom {

ENGINE_DESCRIBE(SceneObjectCache) {}

// Null while the template is loading or gone, and then the cache's own defaults apply.
const PoolStrategy* SceneObjectCache::GetStrategy() const {
    const SceneObject* from = GetPrefab();
    return from ? from->GetComponent<PoolStrategy>() : nullptr;
}

void SceneObjectCache::LogDestroyed() const {
    const SceneObject* from = GetPrefab();
    Debug::LogError(Format("The instance of prefab '{0}'in the pool has been destroy.", from ? from->name : ""));
}

Ref<SceneObject> SceneObjectCache::Spawn(Transform* parent) {
    Ref<SceneObject> instance = TakeIdle(parent);
    if (!instance) instance = PrefabPool::Instance().Instantiate(GetPrefab(), parent);
    return HandOut(instance.Get());
}

void SceneObjectCache::Spawn(InstantiateQueue& queue, int priority, std::function<void(SceneObject*)> complete) {
    // An idle instance costs the queue nothing, so it is delivered at once, whatever the priority
    // and however full the frame is.
    if (const Ref<SceneObject> instance = TakeIdle(nullptr)) return complete(HandOut(instance.Get()));
    // Holds the cache until the queue answers. This also raises its use count, by which the pool's
    // sweep sees that somebody waits.
    const auto handOut = [self = Ref<SceneObjectCache>(this), complete = std::move(complete)](SceneObject* instance) {
        complete(self->HandOut(instance));
    };
    queue.Instantiate(GetPrefab(), priority, handOut);
}

// Moves the instance below its parent before it wakes, as with a new one.
Ref<SceneObject> SceneObjectCache::TakeIdle(Transform* parent) {
    const SceneObject* from = GetPrefab();
    while (from && !idle.empty()) {
        const Ref<SceneObject> instance = std::move(idle.back().instance);
        idle.pop_back();
        if (!instance) {
            LogDestroyed();
            continue;
        }
        Transform& transform = *instance->transform;
        transform.SetParent(parent, false);
        // Idle instances lie below a root that survives scene loads, so one without a new parent
        // has to be given to the active scene.
        if (!parent) LoadedScene::Active().TakeOver(*instance);
        // The last user may have moved it. Other changes made to the instance are not undone here.
        transform.SetLocalPosition(from->transform->GetLocalPosition());
        transform.SetLocalRotation(from->transform->GetLocalRotation());
        transform.SetLocalScale(from->transform->GetLocalScale());
        instance->SetActive(true);
        return instance;
    }
    return nullptr;
}

SceneObject* SceneObjectCache::HandOut(SceneObject* instance) {
    // A failed making ends here as null and isn't counted.
    if (!ObjectHeader::IsAlive(instance)) return nullptr;
    instance->GetOrAddComponent<PrefabReferenceHolder>()->cache = this;
    ++spawnCount;
    return instance;
}

void SceneObjectCache::PutBack(SceneObject& instance, Transform& idleRoot, bool destroy) {
    const PoolStrategy* strategy = GetStrategy();
    const int mostIdle = strategy ? strategy->instancePoolCount : defaultInstancePoolCount;
    // Must be cleared before the instance can be destroyed, or the holder's destructor would count
    // it back a second time: 1, 0, -1.
    instance.GetComponent<PrefabReferenceHolder>()->cache = nullptr;
    CountBack();
    instance.SetActive(false);
    // With room for 5, the fifth idle instance is kept and the sixth is destroyed.
    if (destroy || static_cast<int>(idle.size()) >= mostIdle) return Destroy(&instance);
    instance.transform->SetParent(&idleRoot);
    idle.push_back({&instance, Time::Real()});
}

void SceneObjectCache::DestroyIdle(bool all) {
    if (idle.empty()) return;
    const PoolStrategy* strategy = GetStrategy();
    const double stays = strategy ? strategy->instanceReleaseAfterFree : defaultReleaseAfterFree;
    std::erase_if(idle, [&](const Idle& one) {
        const bool isDestroyed = !one.instance;
        if (isDestroyed) LogDestroyed();
        // Freed at 100 with a stay of 30, an instance goes at the first call after 130, not at 130
        // itself.
        const bool isDue = all || Time::Real() > one.freedAt + stays;
        if (isDue) Destroy(one.instance.Get());
        return isDestroyed || isDue;
    });
}

} // namespace Kestrom
