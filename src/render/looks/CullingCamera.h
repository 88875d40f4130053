#pragma once

#include "engine/graphics/scene/CameraBehaviour.h"

namespace Kestrom {

// Makes the camera beside it respect the culling boxes of things, see `KestromRenderer`. It only works without a pipeline asset: a pipeline
// also draws shadows, which may fall into the view from things outside.
class CullingCamera : public CameraBehaviour {
    ENGINE_TYPE(CullingCamera, CameraBehaviour)

private:
    bool isDrawing = false;

    void OnBeforeCull() override;
    void OnAfterRender() override;
    void OnDisable() override;
};

} // namespace Kestrom
