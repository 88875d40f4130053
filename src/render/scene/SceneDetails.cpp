#include "render/scene/SceneDetails.h"

#include "assets/AssetManager.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "engine/scene/SceneManager.h"

#include <filesystem>

namespace Client {

ENGINE_DESCRIBE(SceneDetails) { type.Field("detailScene", &SceneDetails::detailScene); }

static Scene Find(const Kestrom::AssetID& asset) {
    return SceneManager::GetSceneByName(std::filesystem::path(asset.assetName).stem().string());
}

bool SceneDetails::IsLoaded(const Kestrom::AssetID& asset) {
    const bool isLoaded = Find(asset).IsValid();
    Debug::Log(Format("{0}, {0}", isLoaded));
    return isLoaded;
}

void SceneDetails::LoadScene(const Kestrom::AssetID& asset) {
    if (asset.IsEmpty() || IsLoaded(asset)) return;
    const auto take = [asset, self = WeakRef<SceneDetails>(this)] {
        const Scene scene = Find(asset);
        if (self)
            self->loaded = scene;
        else if (scene.IsValid()) // it comes too late
            SceneManager::UnloadSceneAsync(scene);
    };
    Kestrom::AssetManager::LoadLevel(asset, LoadSceneMode::Additive, take, {});
}

void SceneDetails::OnDestroy() {
    if (loaded.IsValid()) SceneManager::UnloadSceneAsync(loaded);
}

} // namespace Client
