#pragma once

#include "assets/loaders/IAssetLoader.h"
#include "core/Stepped.h"
#include "engine/content/AssetBundle.h"
#include "engine/object/Actions.h"

namespace SrpEngine::Modules {

class ABAssetPool;

// Asks scripts for bundles, loads assets from these over several frames, and gives each bundle back when none of its assets is left.
class AssetABDelegateLoader : public IAssetLoader, public Client::Stepped<AssetABDelegateLoader> {
    ENGINE_TYPE(AssetABDelegateLoader, IAssetLoader)

public:
    ENGINE_DELEGATE_FAMILY(LoadAssetBundleDelegate, void, std::string bundleName, bool async);
    ENGINE_DELEGATE_FAMILY(ReleaseAssetBundleDelegate, void, std::string bundleName);
    LoadAssetBundleDelegate loadAssetBundleDel;
    ReleaseAssetBundleDelegate releaseAssetBundleDel;

    // Applies to each bundle. The module for levels of detail sets its own values.
    struct LoadSetting {
        int loadAssetPerFrame = 5;
        int asyncLoadThreadCount = 5; // loads at once that do not hold up the frame
        float cacheTime = 120;        // seconds that an object stays after its last use
    } loadSetting;

    void OnBundleLoaded(const std::string& bundleName, AssetBundle* bundle); // the scripts' answer
    void ReleaseBundle(const std::string& bundleName);
    void OnObjectLoaded(int session, Engine::Object* object); // a pool's answer, null after an error
    void ReleaseObject(Engine::Object* object) override;

    void Update(); // once a frame
    void Step() { Update(); }
    void Dispose(); // all bundles go back to the scripts; ends the use of this loader

private:
    std::vector<std::shared_ptr<ABAssetPool>> pools; // one for each bundle in use

    int Load(const Wanted& wanted, Complete complete) override;
    std::shared_ptr<ABAssetPool> FindPool(const std::string& bundleName) const;
};

} // namespace SrpEngine::Modules
