#pragma once

#include "engine/graphics/scene/CameraBehaviour.h"

namespace Kestrom {

// The camera beside it goes by the culling boxes that things have, see `KestromRenderer`. Only without a pipeline: that one also draws shadows,
// which fall into the view from things outside.
class CullingCamera : public CameraBehaviour {
    ENGINE_TYPE(CullingCamera, CameraBehaviour)

private:
    bool isDrawing = false;

    void OnBeforeCull() override;
    void OnAfterRender() override;
    void OnDisable() override;
};

} // namespace Kestrom
