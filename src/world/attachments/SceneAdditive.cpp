#include "world/attachments/SceneAdditive.h"

#include "assets/AssetManager.h"

namespace Game {

using Kestrom::AssetManager;

ENGINE_DESCRIBE(SceneAdditive) { type.Field("sceneAsset", &SceneAdditive::sceneAsset); }

static void Unload(Scene scene) {
    if (scene.IsValid()) SceneManager::UnloadSceneAsync(scene);
}

void SceneAdditive::OnDestroy() { Unload(scene); }

void SceneAdditive::OnEnable() {
    if (loading) return;
    if (!scene.IsValid()) scene = AssetManager::FindLevel(sceneAsset);
    if (scene.IsValid())
        Show(true);
    else
        Load();
}

void SceneAdditive::Load() {
    loading = true;
    const auto complete = [self = WeakRef<SceneAdditive>(this), asset = sceneAsset] {
        const Scene loaded = AssetManager::FindLevel(asset);
        if (!self) return Unload(loaded);
        self->loading = false;
        self->scene = loaded;
        self->Show(self->IsActiveAndEnabled());
    };
    AssetManager::LoadLevel(sceneAsset, LoadSceneMode::Additive, complete);
}

void SceneAdditive::Show(bool on) const {
    if (!scene.IsValid()) return;
    for (const Ref<SceneObject>& root : scene.GetRootSceneObjects()) root->SetActive(on);
}

} // namespace Game
