#pragma once

#include "render/pipeline/PipelineContext.h"

namespace SrpEngine {

// Draws a coarser picture while the main camera moves, on devices that can scale their buffers.
class DynamicResoluction {
public:
    float GetScale() const { return curScale; }
    void SetScale(float scale);
    float GetTargetScale() const { return targetScale; }
    void TweenScaleTo(float scale, float speedPerFrame); // 0.1 to 1

    void Execute(const PipelineContext& pipelineContext); // once a frame

private:
    float curScale = 1, targetScale = 1, speed = 0;
    Vector3 oldMainCameraPosition;

    void CheckAutoScale(const PipelineContext& pipelineContext);
};

} // namespace SrpEngine
