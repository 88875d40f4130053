#pragma once

#include "engine/scene/ScriptBehaviour.h"

namespace SrpEngine::Analyze {

// Flies the camera on which it sits. Dragging turns it. During a drag the keys W, A, S and D move it, ever faster with Shift, and at a
// constant height with the space bar. A second finger flies forward.
class FlyCamera : public ScriptBehaviour {
    ENGINE_TYPE(FlyCamera, ScriptBehaviour)

public:
    float mainSpeed = 100, shiftAdd = 250, maxShift = 1000; // units a second
    float camSens = 0.25f;                                  // degrees a pixel

private:
    Vector2 lastMouse = {255, 255};
    float totalRun = 1;

    void OnFrame() override;
    static Vector2 GetInputPosition();
    static Vector3 GetBaseInput();
    Vector3 GetVelocity();
};

} // namespace SrpEngine::Analyze
