#pragma once

#include "assets/pools/AssetPool.h"
#include "engine/scene/SceneObject.h"

namespace Kestrom {

class SceneObjectCache;

// A pool of templates. Instances keep their template loaded.
class PrefabPool : public AssetPoolOf<PrefabPool, SceneObject> {
    ENGINE_TYPE(PrefabPool, Singleton<PrefabPool>)

public:
    PrefabPool();
    void SetDefaultReleaseAfterFree(float seconds);

    // Makes an instance of any template. Returns null, and logs a line, if the template is gone.
    Ref<SceneObject> Instantiate(SceneObject* prefab, Transform* parent = nullptr);

private:
    float ReleaseDelay(const Engine::Object& prefab) const override;
};

// Stands on each instance, and releases its template when the instance is destroyed.
class PrefabReferenceHolder : public Component {
    ENGINE_TYPE(PrefabReferenceHolder, Component)

public:
    Ref<PooledAsset> prefab;         // null for templates that the pool doesn't know
    WeakRef<SceneObjectCache> cache; // that it was taken from and belongs to, while it is out

    ~PrefabReferenceHolder() override;
};

} // namespace Kestrom
