#pragma once

#include "assets/pools/SceneObjectCache.h"

namespace Kestrom {

class WaitSpawnSceneObject;

// Hands out instances of templates and takes them back for reuse. A template is given as an object, or as an asset that is then loaded.
class SceneObjectPool : public Singleton<SceneObjectPool> {
    ENGINE_TYPE(SceneObjectPool, Singleton<SceneObjectPool>)

public:
    // The instance comes once the template is there and, if there is a queue, has room for it.
    Ref<WaitSpawnSceneObject> SpawnAsset(const AssetID& id, InstantiateQueue* queue = nullptr, int priority = 0);
    // `complete` gets null after an error.
    void SpawnAsset(const AssetID& id, std::function<void(SceneObject*)> complete, InstantiateQueue* queue = nullptr, int priority = 0);

    // Makes an instance at once, at the top of the scene if there is no parent.
    Ref<SceneObject> Spawn(SceneObject* prefab, Transform* parent = nullptr);
    // Returns the component of the new instance. If the instance lacks it, returns null and logs a line; the instance stays in use.
    template <class T> Ref<T> Spawn(T* component, Transform* parent) { return Cast<T>(SpawnWith(component, T::StaticType(), parent)); }

    void Free(SceneObject* instance, bool destroy = false);

    // Apply to instances without a strategy. The first one sets whole seconds for one asset, if that has been spawned.
    void SetDefaultReleaseAfterFree(const AssetID& id, int seconds);
    void SetDefaultReleaseAfterFree(float seconds);
    float GetDefaultReleaseAfterFree() const { return defaultReleaseAfterFree; }
    void SetDefaultInstancePoolCount(int count);
    int GetDefaultInstancePoolCount() const { return defaultInstancePoolCount; }

    void Step() { Sweep(false); } // once a frame
    void Clear();                 // forgets everything; instances in use stay where they are
    void ClearAllUnused();        // now, not in a while

private:
    std::unordered_map<AssetID, Ref<SceneObjectCache>> assetCaches;
    std::unordered_map<int, Ref<SceneObjectCache>> objectCaches; // by the template's instance id
    float defaultReleaseAfterFree = 30;
    int defaultInstancePoolCount = 16;
    Ref<SceneObject> root; // inactive; idle instances lie below it

    Ref<Component> SpawnWith(const Component* component, const Type& type, Transform* parent);
    void Sweep(bool all);
    template <class F> void ForAll(F each);
    Ref<SceneObjectCache> Add(Ref<SceneObjectCache>& known, Ref<SceneObjectCache> cache);
};

class WaitSpawnSceneObject : public WaitObject {
    ENGINE_TYPE(WaitSpawnSceneObject, WaitObject)

public:
    std::string error; // empty on success

    WaitSpawnSceneObject(Ref<SceneObjectCache> cache, InstantiateQueue* queue, int priority)
        : cache(std::move(cache)), queue(queue), priority(priority) {}
    ~WaitSpawnSceneObject() override;

    bool KeepWaiting() override;
    // Null until the wait is over, and then the same instance at each call. Without a queue the first call makes it.
    Ref<SceneObject> GetInstance();

private:
    const Ref<SceneObjectCache> cache;
    const Ref<InstantiateQueue> queue;
    const int priority;
    Ref<SceneObject> instance;
    bool isAskedFor = false, isDelivered = false, isTaken = false;
};

} // namespace Kestrom
