#include "render/scene/SceneDetails.h"

#include "assets/AssetManager.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"

namespace Client {

using Kestrom::AssetManager;

ENGINE_DESCRIBE(SceneDetails) { type.Field("detailScene", &SceneDetails::detailScene); }

bool SceneDetails::IsLoaded(const Kestrom::AssetID& asset) {
    const bool isLoaded = AssetManager::FindLevel(asset).IsValid();
    Debug::Log(Format("{0}, {0}", isLoaded));
    return isLoaded;
}

void SceneDetails::LoadScene(const Kestrom::AssetID& asset) {
    if (asset.IsEmpty() || IsLoaded(asset)) return;
    const auto take = [asset, self = WeakRef<SceneDetails>(this)] {
        const Scene scene = AssetManager::FindLevel(asset);
        if (self)
            self->loaded = scene;
        else if (scene.IsValid()) // it comes too late
            SceneManager::UnloadSceneAsync(scene);
    };
    AssetManager::LoadLevel(asset, LoadSceneMode::Additive, take, {});
}

void SceneDetails::OnDestroy() {
    if (loaded.IsValid()) SceneManager::UnloadSceneAsync(loaded);
}

} // namespace Client
