#pragma once

#include "assets/SharedLevel.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Game {

using namespace Engine;

// Has a scene that comes, shows itself and goes with this object; for several objects, with all of them.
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
