#include "engine/content/ContentScenes.h"

#include "engine/content/SceneAsset.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/platform/Debug.h"

namespace Engine {

std::string ContentScenes::Place::Path() const {
    const std::string path(bundle->file->Text(bundle->file->assets[asset].path));
    const std::string_view name = bundle->file->Text(bundle->file->objects[Object()].name);
    return path.substr(0, path.rfind('/') + 1).append(name) + path.substr(path.rfind('.'));
}

ContentScenes::Place ContentScenes::Find(const std::string& name) {
    Place found;
    for (const Ref<AssetBundle>& bundle : AssetBundle::AllOpen()) {
        const uint32_t asset = bundle->file->FindScene(name);
        if (asset != BundleFile::None && !(found.bundle && found.bundle->isBuiltIn)) found = {bundle.Get(), asset};
    }
    return found;
}

std::string ContentScenes::NameOf(int number) {
    for (const Ref<AssetBundle>& bundle : AssetBundle::AllOpen())
        for (uint32_t asset = 0; bundle->isBuiltIn && asset < bundle->file->assets.size(); ++asset)
            if (bundle->file->assets[asset].scene == static_cast<uint32_t>(number) + 1) return Place{bundle.Get(), asset}.Path();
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
    place.bundle->slots[place.Object()] = {}; // each load of a scene makes it anew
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
