#pragma once

#include "assets/pools/AssetPool.h"
#include "engine/scene/SceneObject.h"

namespace Kestrom {

class SceneObjectCache;

// Templates, which their instances keep from being unloaded.
class PrefabPool : public AssetPoolOf<PrefabPool, SceneObject> {
    ENGINE_TYPE(PrefabPool, Singleton<PrefabPool>)

public:
    PrefabPool();
    void SetDefaultReleaseAfterFree(float seconds);

    // Of any template. None, and a log line, if that is gone.
    Ref<SceneObject> Instantiate(SceneObject* prefab, Transform* parent = nullptr);

private:
    float ReleaseDelay(const Engine::Object& prefab) const override;
};

// On each instance: what it uses ends with it, however it goes.
class PrefabReferenceHolder : public Component {
    ENGINE_TYPE(PrefabReferenceHolder, Component)

public:
    Ref<PooledAsset> prefab;         // none for templates that the pool does not know
    WeakRef<SceneObjectCache> cache; // that it was taken from and belongs to, while it is out

    ~PrefabReferenceHolder() override;
};

} // namespace Kestrom
