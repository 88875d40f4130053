#pragma once

#include "engine/graphics/scene/RenderSettings.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Gives the scene a fog of its own while it is on. Whether there is any is up to the scene.
class CGCameraFog final : public ScriptBehaviour {
    ENGINE_TYPE(CGCameraFog, ScriptBehaviour)

public:
    Color color;
    FogMode mode = FogMode::Linear;
    float start = 0, end = 0;

private:
    Color oldColor;
    FogMode oldFogMode = FogMode::Linear;
    float oldStart = 0, oldEnd = 0;
    WeakRef<RenderSettings> settings; // from which the old values are

    void OnEnable() override;
    void OnDisable() override;
};

} // namespace Client
