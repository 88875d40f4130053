/*
 * Finds or makes the cache for a template and passes spawning and freeing on to it. Caches are
 * kept by asset id or by the template's instance id, and a holder on each instance leads Free back
 * to the right one. For assets, a WaitSpawnSceneObject first waits for the template and then, if
 * there is a queue, for the instance. Sweep runs each frame and drops caches that are no longer
 * needed.
 */
#include "assets/pools/SceneObjectPool.h"

#include "assets/pools/InstantiateQueue.h"
#include "assets/pools/PrefabPool.h"
#include "core/Scheduler.h"
#include "core/log/LogSystem.h"
#include "engine/platform/Debug.h"

namespace Kestrom {

ENGINE_DESCRIBE(SceneObjectPool) {}
ENGINE_DESCRIBE(WaitSpawnSceneObject) {}

static const Logger& logger = LogSystem::GetLogger("SceneObjectPool");

// `known` is the slot in the map, which this fills. Caches carry their own copies of the defaults,
// so a new one has to be given the current values.
Ref<SceneObjectCache> SceneObjectPool::Add(Ref<SceneObjectCache>& known, Ref<SceneObjectCache> cache) {
    cache->defaultReleaseAfterFree = defaultReleaseAfterFree;
    cache->defaultInstancePoolCount = defaultInstancePoolCount;
    return known = std::move(cache);
}

Ref<WaitSpawnSceneObject> SceneObjectPool::SpawnAsset(const AssetID& id, InstantiateQueue* queue, int priority) {
    Debug::Assert(!id.IsEmpty(), "an asset to spawn needs a name");
    Ref<SceneObjectCache>& known = assetCaches[id];
    // Requests for the same id share a cache, so Load runs again only after the cache has been
    // forgotten.
    const Ref<SceneObjectCache> cache = known ? known : Add(known, New<SceneObjectCache>(PrefabPool::Instance().Load(id)));
    return New<WaitSpawnSceneObject>(cache, queue, priority);
}

// Takes its arguments by value, because they must live in the coroutine while it is suspended.
static Routine Follow(Ref<WaitSpawnSceneObject> spawn, std::function<void(SceneObject*)> complete) {
    if (spawn->KeepWaiting()) co_await spawn;
    complete(spawn->GetInstance().Get());
}

void SceneObjectPool::SpawnAsset(const AssetID& id, std::function<void(SceneObject*)> complete, InstantiateQueue* queue, int priority) {
    Scheduler::RunRoutine(Follow(SpawnAsset(id, queue, priority), std::move(complete)));
}

Ref<SceneObject> SceneObjectPool::Spawn(SceneObject* prefab, Transform* parent) {
    Debug::Assert(ObjectHeader::IsAlive(prefab), "a template to spawn is missing");
    if (!ObjectHeader::IsAlive(prefab)) return nullptr;
    Ref<SceneObjectCache>& known = objectCaches[prefab->GetInstanceID()];
    // A reference of its own keeps the cache alive if code that wakes with the instance clears the
    // pool.
    const Ref<SceneObjectCache> cache = known ? known : Add(known, New<SceneObjectCache>(prefab));
    return cache->Spawn(parent);
}

Ref<Component> SceneObjectPool::SpawnWith(const Component* component, const Type& type, Transform* parent) {
    const Ref<SceneObject> instance = Spawn(component ? component->sceneObject : nullptr, parent);
    if (!instance) return nullptr;
    Ref<Component> wanted = instance->GetComponent(type);
    if (!wanted) logger.LogError("Can not load prefab with componet: {0}", type.name);
    return wanted;
}

void SceneObjectPool::Free(SceneObject* instance, bool destroy) {
    if (!ObjectHeader::IsAlive(instance)) return logger.LogError("Try to free a null SceneObject.");
    const auto* holder = instance->GetComponent<PrefabReferenceHolder>();
    // Also met by an instance that is freed twice, since PutBack has cleared `cache`, and by one
    // whose cache has been forgotten. Both are destroyed.
    if (!holder || !holder->cache) {
        logger.LogWarning("Try to free an instance {0} not allocated by this pool.", instance->name);
        return Destroy(instance);
    }
    // Made at the first need, and again if it has been destroyed.
    if (!root) {
        root = SceneObject::Make("SceneObjectPool");
        root->SetActive(false);
        SurviveSceneLoads(*root);
    }
    Ref<SceneObjectCache>(holder->cache)->PutBack(*instance, *root->transform, destroy);
}

template <class F> void SceneObjectPool::ForAll(F each) {
    for (const auto& [id, cache] : assetCaches) each(*cache);
    for (const auto& [id, cache] : objectCaches) each(*cache);
}

// Does nothing for an unknown id. The value is lost when the cache is forgotten, and the general
// setter below overwrites it.
void SceneObjectPool::SetDefaultReleaseAfterFree(const AssetID& id, int seconds) {
    const auto known = assetCaches.find(id);
    if (known != assetCaches.end()) known->second->defaultReleaseAfterFree = static_cast<float>(seconds);
}

void SceneObjectPool::SetDefaultReleaseAfterFree(float seconds) {
    defaultReleaseAfterFree = seconds;
    ForAll([&](SceneObjectCache& cache) { cache.defaultReleaseAfterFree = seconds; });
}

void SceneObjectPool::SetDefaultInstancePoolCount(int count) {
    defaultInstancePoolCount = count;
    ForAll([&](SceneObjectCache& cache) { cache.defaultInstancePoolCount = count; });
}

// Forgets templates that have no instances left and for which nobody waits.
void SceneObjectPool::Sweep(bool all) {
    const auto isOver = [&](const auto& entry) {
        SceneObjectCache& cache = *entry.second;
        const bool hasTemplate = cache.GetError().empty(); // it may have failed to come, or its bundle has been closed
        // Has to come before IsUsed, which also looks at the idle instances. Without a template
        // they can't be reused, so they go at once.
        cache.DestroyIdle(all || !hasTemplate);
        // The map holds one reference. Any further one belongs to somebody such as a
        // WaitSpawnSceneObject or a queued request.
        const bool isWaitedFor = ObjectHeader::Of(&cache).uses > 1;
        // After an error the cache goes even if instances are in use.
        return !hasTemplate || !(cache.IsLoading() || isWaitedFor || cache.IsUsed());
    };
    std::erase_if(assetCaches, isOver);
    std::erase_if(objectCaches, isOver);
}

void SceneObjectPool::ClearAllUnused() { Sweep(true); }

void SceneObjectPool::Clear() {
    ForAll([](SceneObjectCache& cache) { cache.DestroyIdle(true); });
    // Instances in use lose their cache here unless somebody still holds it, and a later Free then
    // destroys them.
    assetCaches.clear();
    objectCaches.clear();
}

WaitSpawnSceneObject::~WaitSpawnSceneObject() {
    // An instance that nobody fetched would otherwise count as in use for good.
    if (instance && !isTaken) SceneObjectPool::Instance().Free(instance.Get());
}

// Goes through its stages at repeated calls: the template loads, the queue is asked, the instance
// arrives. An error ends the wait, and without a queue it is over once the template is there.
bool WaitSpawnSceneObject::KeepWaiting() {
    if (cache->IsLoading()) return true;
    error = cache->GetError();
    if (!error.empty() || !queue) return false;
    // Asks once, however often this is called. The answer may come within the call itself, which
    // is why isDelivered is read only afterwards.
    if (!std::exchange(isAskedFor, true)) {
        // The weak reference lets the wait be dropped early; the instance then goes back to the
        // pool.
        cache->Spawn(*queue, priority, [wait = WeakRef<WaitSpawnSceneObject>(this)](SceneObject* made) {
            if (wait) {
                wait->instance = made;
                // Set apart from `instance`, because a null answer must end the wait, too.
                wait->isDelivered = true;
            } else if (made) {
                SceneObjectPool::Instance().Free(made);
            }
        });
    }
    return !isDelivered;
}

Ref<SceneObject> WaitSpawnSceneObject::GetInstance() {
    if (!queue && !isTaken && !cache->IsLoading() && cache->GetPrefab()) instance = cache->Spawn(nullptr);
    // From here on the caller has to free the instance; the destructor leaves it alone.
    isTaken |= static_cast<bool>(instance);
    return instance;
}

} // namespace Kestrom
