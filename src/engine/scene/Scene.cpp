/*
 * Each call looks the handle up afresh in the list of loaded scenes, so a handle that outlives its
 * scene gives empty results.
 */
#include "engine/scene/LoadedScene.h"

namespace Engine {

void Scene::SetName(const std::string& name) {
    if (LoadedScene* scene = LoadedScene::Find(*this)) scene->name = name;
}

const std::string& Scene::GetName() const {
    // Returned by reference, so it has to outlive the call.
    static const std::string none;
    const LoadedScene* loaded = LoadedScene::Find(*this);
    return loaded ? loaded->name : none;
}

const std::string& Scene::GetPath() const {
    static const std::string none;
    const LoadedScene* loaded = LoadedScene::Find(*this);
    return loaded ? loaded->path : none;
}

bool Scene::IsValid() const { return LoadedScene::Find(*this); }

std::vector<Ref<SceneObject>> Scene::GetRootSceneObjects() const {
    const LoadedScene* loaded = LoadedScene::Find(*this);
    const auto roots = loaded ? loaded->roots.All() : std::span<const Ref<SceneObject>>();
    // A copy, so callers may destroy or move roots while they walk it.
    return {roots.begin(), roots.end()};
}

} // namespace Engine
