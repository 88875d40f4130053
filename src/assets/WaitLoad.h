#pragma once

#include "assets/AssetID.h"
#include "assets/bundles/AssetBundleManager.h"
#include "engine/scene/SceneManager.h"

namespace Kestrom {

// A load by the asset manager. It goes on even if nobody waits for it.
class WaitLoadAsset : public WaitObject {
    ENGINE_TYPE(WaitLoadAsset, WaitObject)

public:
    std::string error; // empty on success

    virtual bool Step() = 0; // once a frame until it is false
};

// Loads something from a bundle. It holds the bundle from the beginning until it is given back, even if the load fails.
class WaitLoadFromBundle : public WaitLoadAsset {
    ENGINE_TYPE(WaitLoadFromBundle, WaitLoadAsset)

public:
    const Ref<AssetBundleItem> bundle; // null if the manifest doesn't know it

    bool Step() final;
    bool KeepWaiting() final { return error.empty() && !(hasBegun && IsLoaded()); }

protected:
    WaitLoadFromBundle(Ref<AssetBundleItem> bundle, std::string failure);

private:
    bool hasBegun = false;

    virtual void Begin(AssetBundle& open) = 0; // once the bundle and all that it needs are open
    virtual bool IsLoaded() const = 0;
};

class WaitLoadObject : public WaitLoadFromBundle {
    ENGINE_TYPE(WaitLoadObject, WaitLoadFromBundle)

public:
    WaitLoadObject(Ref<AssetBundleItem> bundle, const AssetID& id, const Type& type, bool atOnce);

    // Returns null if the load failed, or if the bundle has no such object.
    template <class T = Engine::Object> Ref<T> GetObject() const { return Cast<T>(GetLoaded()); }

private:
    const std::string assetName;
    const Type& type;
    const bool atOnce;
    Ref<ResourceRequest> request;
    Ref<Engine::Object> object; // if it was loaded at once

    Ref<Engine::Object> GetLoaded() const { return request && request->isDone ? request->GetAsset() : object; }
    void Begin(AssetBundle& open) override;
    bool IsLoaded() const override { return !request || request->isDone; }
};

class WaitLoadLevel : public WaitLoadFromBundle {
    ENGINE_TYPE(WaitLoadLevel, WaitLoadFromBundle)

public:
    WaitLoadLevel(Ref<AssetBundleItem> bundle, const AssetID& id, LoadSceneMode mode, bool atOnce);

    float GetProgress() const { return atOnce ? 1 : operation ? operation->progress : 0; }

private:
    const std::string levelName;
    const LoadSceneMode mode;
    const bool atOnce;
    Ref<AsyncOperation> operation;

    void Begin(AssetBundle& open) override;
    bool IsLoaded() const override { return !operation || operation->isDone; }
};

} // namespace Kestrom
