#pragma once

#include "engine/graphics/scene/RenderSettings.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Replaces the colours and distances of the scene's fog while it is enabled. It doesn't switch the fog itself on.
class CGCameraFog final : public ScriptBehaviour {
    ENGINE_TYPE(CGCameraFog, ScriptBehaviour)

public:
    Color color;
    FogMode mode = FogMode::Linear;
    float start = 0, end = 0;

private:
    bool isFirst = false; // it has replaced the scene's own colour, not that of another one
    Color oldColor;
    FogMode oldFogMode = FogMode::Linear;
    float oldStart = 0, oldEnd = 0;
    WeakRef<RenderSettings> settings; // whose values were replaced

    void OnEnable() override;
    void OnDisable() override;
};

} // namespace Client
