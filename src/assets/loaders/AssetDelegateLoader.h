#pragma once

#include "assets/loaders/IAssetLoader.h"
#include "engine/object/Delegate.h"

namespace SrpEngine::Modules {

// Hands every request and every release to the scripts.
class AssetDelegateLoader : public IAssetLoader {
    ENGINE_TYPE(AssetDelegateLoader, IAssetLoader)

public:
    struct LoadObjectDelegate : Delegate<void(std::string bundleName, std::string assetName, std::string subAssetName, const Type& type,
                                              int session, bool async)> {
        using Delegate::Delegate;
        LoadObjectDelegate(Delegate delegate = {}) : Delegate(std::move(delegate)) {}
    };
    struct ReleaseObjectDelegate : Delegate<void(Engine::Object* object)> {
        using Delegate::Delegate;
        ReleaseObjectDelegate(Delegate delegate = {}) : Delegate(std::move(delegate)) {}
    };
    LoadObjectDelegate loadObjectDel;
    ReleaseObjectDelegate releaseObjectDel;

    void ReleaseObject(Engine::Object* object) override;
    void OnObjectLoaded(int session, Engine::Object* object); // the scripts' answer
    void Dispose();

private:
    int Load(const Wanted& wanted, Complete complete) override;
};

} // namespace SrpEngine::Modules
