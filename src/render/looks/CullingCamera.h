#pragma once

#include "engine/graphics/scene/CameraBehaviour.h"

namespace Engine {
class RenderContext;
}

namespace Kestrom {

// The camera beside it goes by the culling boxes that things have, see `KestromRenderer`.
class CullingCamera : public CameraBehaviour {
    ENGINE_TYPE(CullingCamera, CameraBehaviour)

private:
    bool isDrawing = false;

    // Without a pipeline.
    void OnBeforeCull() override;
    void OnAfterRender() override;
    // With one.
    void OnBeginRendering(RenderContext&, Camera& drawn);
    void OnEndRendering(RenderContext&, Camera& drawn);

    void OnEnable() override;
    void OnDisable() override;
};

} // namespace Kestrom
