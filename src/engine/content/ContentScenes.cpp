#include "engine/content/ContentScenes.h"

#include "engine/content/SceneAsset.h"
#include "engine/platform/Debug.h"

namespace Engine {

ContentScenes::Place ContentScenes::Find(const std::string& name) {
    Place found;
    for (const Ref<AssetBundle>& bundle : AssetBundle::AllOpen()) {
        const uint32_t asset = bundle->file->FindScene(name);
        if (asset != BundleFile::None && !(found.bundle && found.bundle->isBuiltIn)) found = {bundle.Get(), asset};
    }
    return found;
}

std::string ContentScenes::NameOf(int number) {
    for (const Ref<AssetBundle>& bundle : AssetBundle::AllOpen()) {
        if (!bundle->isBuiltIn) continue;
        for (const BundleFormat::AssetEntry& asset : bundle->file->assets)
            if (asset.scene == static_cast<uint32_t>(number) + 1) return std::string(bundle->file->Text(asset.path));
    }
    return "";
}

SceneManager::Source::Read ContentScenes::Open(const std::string& name) {
    const Place place = Find(name);
    if (!place.bundle) {
        Debug::LogError("[SceneManager]no open bundle has the scene " + name);
        return {};
    }
    const Ref<SceneAsset> scene = Cast<SceneAsset>(place.bundle->Load({place.Object()}).front().Get());
    if (!scene) return {};
    place.bundle->slots[place.Object()].object = nullptr; // each load of a scene makes it anew
    return {place.Path(), [scene] { return Content{scene->objects, scene->settings}; }};
}

Ref<AsyncOperation> ContentScenes::Prepare(const std::string& name) {
    const Place place = Find(name);
    if (place.bundle) return place.bundle->LoadAsync({place.Object()});
    Ref<AsyncOperation> nothing = New<AsyncOperation>();
    nothing->isDone = true;
    return nothing;
}

} // namespace Engine
