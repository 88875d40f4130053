/*
 * Turns objects in memory into a loaded scene: a source on the stack hands them to the scene
 * manager for one additive load and is withdrawn before the function returns.
 */
#pragma once

#include "engine/scene/SceneManager.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

// A further scene, of objects that are in none yet.
inline Scene AddScene(const std::string& name, const std::vector<Ref<SceneObject>>& roots, const Ref<Object>& settings = {}) {
    struct Source final : SceneManager::Source {
        Content content;
        std::string NameOf(int) override { return ""; }
        Ref<AsyncOperation> Prepare(const std::string&) override { return nullptr; }
        Read Open(const std::string& name) override {
            return {name, [this] { return content; }};
        }
    } source;
    source.content = {roots, settings};
    SceneManager::SetSource(&source);
    SceneManager::LoadScene(name, LoadSceneMode::Additive);
    // The source dies with this call, so the manager must not be left with its address.
    SceneManager::SetSource(nullptr);
    return SceneManager::GetSceneByName(name);
}

} // namespace Engine
