#pragma once

#include "assets/pools/AssetPool.h"
#include "engine/scene/Transform.h"

namespace Kestrom {

class InstantiateQueue;

// All instances of one template: idle ones, and the number of those in use.
class SceneObjectCache : public Sys::Object {
    ENGINE_TYPE(SceneObjectCache, Sys::Object)

public:
    float defaultReleaseAfterFree = 30; // seconds of real time; a template's strategy overrides this and the next one
    int defaultInstancePoolCount = 16;

    explicit SceneObjectCache(Ref<PooledAsset> asset) : asset(std::move(asset)) {} // the template may still be loading
    explicit SceneObjectCache(SceneObject* prefab) : prefab(prefab) {}

    bool IsLoading() const { return asset && asset->KeepWaiting(); }
    std::string GetError() const { return asset ? asset->GetError() : ""; }
    SceneObject* GetPrefab() const { return asset ? asset->GetAsset<SceneObject>() : prefab.Get(); }

    // Returns null if the template is gone.
    Ref<SceneObject> Spawn(Transform* parent);
    void Spawn(InstantiateQueue& queue, int priority, std::function<void(SceneObject*)> complete);
    // Puts the instance below `idleRoot`, or destroys it if there are enough already.
    void PutBack(SceneObject& instance, Transform& idleRoot, bool destroy);
    void CountBack() { --spawnCount; } // for an instance that was destroyed in use

    void DestroyIdle(bool all); // otherwise only those whose time is up
    bool IsUsed() const { return !idle.empty() || spawnCount > 0; }

private:
    struct Idle {
        Ref<SceneObject> instance;
        double freedAt;
    };

    const Ref<PooledAsset> asset;
    const Ref<SceneObject> prefab;
    std::vector<Idle> idle; // the last one freed is the first one used
    int spawnCount = 0;

    Ref<SceneObject> TakeIdle(Transform* parent);
    SceneObject* HandOut(SceneObject* instance);
    const class PoolStrategy* GetStrategy() const;
    void LogDestroyed() const;
};

} // namespace Kestrom
