/*
 * Waits until a bundle and all that it needs are open, then starts loading an asset or a scene
 * from it. Step returns false once the load has begun or failed; from then on KeepWaiting follows
 * the request or operation. A load at once leaves none to follow, so it is over after that step.
 */
#include "assets/WaitLoad.h"

#include "engine/object/text/Format.h"

#include <filesystem>

namespace Kestrom {

ENGINE_DESCRIBE(WaitLoadAsset) {}
ENGINE_DESCRIBE(WaitLoadFromBundle) {}
ENGINE_DESCRIBE(WaitLoadObject) {}
ENGINE_DESCRIBE(WaitLoadLevel) {}

WaitLoadFromBundle::WaitLoadFromBundle(Ref<AssetBundleItem> item, std::string failure) : bundle(std::move(item)) {
    if (!bundle) error = std::move(failure);
}

bool WaitLoadFromBundle::Step() {
    if (const AssetBundleItem* missing = bundle->FindMissing()) {
        if (missing->IsOnItsWay()) return true;
        error = missing->GetError();
    } else {
        // IsLoaded is also true while no request exists, so without this flag KeepWaiting would
        // end before the load began.
        hasBegun = true;
        Begin(*bundle->bundle);
    }
    return false;
}

WaitLoadObject::WaitLoadObject(Ref<AssetBundleItem> bundle, const AssetID& id, const Type& type, bool atOnce)
    : WaitLoadFromBundle(std::move(bundle), Format("Load asset bundle {0}:{1} failed.", id.bundleName, id.assetName)),
      assetName(id.assetName), type(type), atOnce(atOnce) {}

void WaitLoadObject::Begin(AssetBundle& open) {
    if (atOnce)
        object = open.LoadAsset(assetName, type);
    else
        request = open.LoadAssetAsync(assetName, type);
}

WaitLoadLevel::WaitLoadLevel(Ref<AssetBundleItem> bundle, const AssetID& id, LoadSceneMode mode, bool atOnce)
    : WaitLoadFromBundle(std::move(bundle), Format("Load Level {0}:{1} failed.", id.bundleName, id.assetName)),
      levelName(std::filesystem::path(id.assetName).stem()), mode(mode), atOnce(atOnce) {}

void WaitLoadLevel::Begin(AssetBundle&) {
    if (atOnce)
        SceneManager::LoadScene(levelName, mode);
    else
        operation = SceneManager::LoadSceneAsync(levelName, mode);
}

} // namespace Kestrom
