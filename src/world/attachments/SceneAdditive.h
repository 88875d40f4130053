#pragma once

#include "assets/AssetID.h"
#include "engine/scene/SceneManager.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Game {

using namespace Engine;

// Has a scene that comes, shows itself and goes with this object.
class SceneAdditive final : public ScriptBehaviour {
    ENGINE_TYPE(SceneAdditive, ScriptBehaviour)

private:
    Kestrom::AssetID sceneAsset;
    bool loading = false;
    Scene scene;

    void Load();
    void Show(bool on) const;

    void OnEnable() override;
    void OnDisable() override { Show(false); }
    void OnDestroy() override;
};

} // namespace Game
