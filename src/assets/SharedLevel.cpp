#include "assets/SharedLevel.h"

#include "assets/AssetManager.h"
#include "engine/object/text/Text.h"
#include "engine/scene/SceneObject.h"

#include <filesystem>
#include <map>

namespace Kestrom {

// Levels are known by the name of their scene.
static std::weak_ptr<SharedLevel>& Known(const AssetID& id) {
    static std::map<std::string, std::weak_ptr<SharedLevel>> levels;
    return levels[ToLower(std::filesystem::path(id.assetName).stem().string())];
}

std::shared_ptr<SharedLevel> SharedLevel::Find(const AssetID& id) { return Known(id).lock(); }

std::shared_ptr<SharedLevel> SharedLevel::Hold(const AssetID& id) {
    std::shared_ptr<SharedLevel> level = Find(id);
    if (!level) Known(id) = level = std::shared_ptr<SharedLevel>(new SharedLevel(id));
    level->Bring();
    return level;
}

SharedLevel::~SharedLevel() {
    if (scene.IsValid()) SceneManager::UnloadSceneAsync(scene);
}

void SharedLevel::Bring() {
    isWantedAnew = isLoading;
    if (isLoading) return;
    scene = AssetManager::FindLevel(id);
    if (scene.IsValid()) return;
    isLoading = true;
    const auto take = [self = shared_from_this()] { // this ends the level if nobody holds it any more
        self->isLoading = false;
        self->scene = AssetManager::FindLevel(self->id);
        self->Switch();
        // Loading a new main scene cancels loads under way, but it may want this scene, too.
        if (self->isWantedAnew && !self->scene.IsValid()) self->Bring();
    };
    AssetManager::LoadLevel(id, LoadSceneMode::Additive, take);
}

void SharedLevel::Show() {
    isSwitched = true;
    ++viewers;
    Switch();
}

void SharedLevel::Hide() {
    --viewers;
    Switch();
}

void SharedLevel::Switch() const {
    if (!isSwitched || !scene.IsValid()) return;
    for (const Ref<SceneObject>& root : scene.GetRootSceneObjects()) root->SetActive(viewers > 0);
}

} // namespace Kestrom
