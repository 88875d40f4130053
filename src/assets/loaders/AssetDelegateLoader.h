/*
 * Keeps no assets itself: requests leave through one delegate and releases through another, while
 * answers return by session number.
 */
#pragma once

#include "assets/loaders/IAssetLoader.h"
#include "engine/object/Actions.h"

namespace SrpEngine::Modules {

// Hands every request and every release to the scripts.
class AssetDelegateLoader : public IAssetLoader {
    ENGINE_TYPE(AssetDelegateLoader, IAssetLoader)

public:
    // The session must come back with the object in OnObjectLoaded, or the request goes on
    // waiting.
    ENGINE_DELEGATE_FAMILY(LoadObjectDelegate, void, std::string bundleName, std::string assetName, std::string subAssetName,
                           const Type& type, int session, bool async);
    ENGINE_DELEGATE_FAMILY(ReleaseObjectDelegate, void, Engine::Object* object);
    LoadObjectDelegate loadObjectDel;
    ReleaseObjectDelegate releaseObjectDel;

    void ReleaseObject(Engine::Object* object) override;
    // An object whose request was stopped goes straight to releaseObjectDel.
    void OnObjectLoaded(int session, Engine::Object* object); // the scripts' answer
    void Dispose();

private:
    int Load(const Wanted& wanted, Complete complete) override;
};

} // namespace SrpEngine::Modules
