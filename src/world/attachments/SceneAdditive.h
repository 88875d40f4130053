#pragma once

#include "assets/SharedLevel.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Game {

using namespace Engine;

// Loads a scene beside the others, shows it while this is enabled and unloads it at the end. Several objects can share a scene.
class SceneAdditive final : public ScriptBehaviour {
    ENGINE_TYPE(SceneAdditive, ScriptBehaviour)

private:
    Kestrom::AssetID sceneAsset;
    std::shared_ptr<Kestrom::SharedLevel> level;

    void OnEnable() override;
    void OnDisable() override { level->Hide(); }
    void OnDestroy() override { level = nullptr; }
};

} // namespace Game
