/*
 * Answers the scene manager from the open bundles: a name or number is looked up in their asset
 * tables, and the first object of the asset found is the one to load. `Prepare` does so over
 * several frames, `Open` at once.
 */
#include "engine/content/ContentScenes.h"

#include "engine/content/SceneAsset.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/platform/Debug.h"

namespace Engine {

// The stored path is in lower case, so the file name comes from the object:
// "assets/scenes/main.unity" and "Main" give "assets/scenes/Main.unity".
std::string ContentScenes::Entry::Path() const {
    const std::string path(bundle->file->Text(bundle->file->assets[asset].path));
    const std::string_view name = bundle->file->Text(bundle->file->objects[Object()].name);
    return path.substr(0, path.rfind('/') + 1).append(name) + path.substr(path.rfind('.'));
}

ContentScenes::Entry ContentScenes::Find(const std::string& name) {
    Entry found;
    for (const Ref<AssetBundle>& bundle : AssetBundle::AllOpen()) {
        const uint32_t asset = bundle->file->FindScene(name);
        // A later bundle replaces an earlier find, unless that one is built in.
        if (asset != BundleFile::None && !(found.bundle && found.bundle->isBuiltIn)) found = {bundle.Get(), asset};
    }
    return found;
}

std::string ContentScenes::NameOf(int number) {
    for (const Ref<AssetBundle>& bundle : AssetBundle::AllOpen())
        for (uint32_t asset = 0; bundle->isBuiltIn && asset < bundle->file->assets.size(); ++asset)
            if (bundle->file->assets[asset].scene == static_cast<uint32_t>(number) + 1) return Entry{bundle.Get(), asset}.Path();
    return "";
}

SceneManager::Source::Read ContentScenes::Open(const std::string& name) {
    const Entry entry = Find(name);
    if (!entry.bundle) {
        Debug::LogError("[SceneManager]no open bundle has the scene " + name);
        return {};
    }
    const Ref<SceneAsset> scene = Cast<SceneAsset>(entry.bundle->Load({entry.Object()}).front().Get());
    if (!scene) return {};
    entry.bundle->slots[entry.Object()] = {}; // each load of a scene makes new ones
    // The function holds the scene asset, as the slot no longer does.
    return {entry.Path(), [scene] { return Content{scene->objects, scene->settings}; }};
}

Ref<AsyncOperation> ContentScenes::Prepare(const std::string& name) {
    const Entry entry = Find(name);
    if (entry.bundle) return entry.bundle->LoadAsync({entry.Object()});
    Ref<AsyncOperation> nothing = New<AsyncOperation>();
    // Done from the start, so that nobody waits for a scene that isn't there; `Open` reports it.
    nothing->isDone = true;
    return nothing;
}

} // namespace Engine
