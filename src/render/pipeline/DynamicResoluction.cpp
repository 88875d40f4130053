/*
 * Moves the render scale towards a target by one step per `Execute`. Only when no step is left
 * does it compare the camera's position with the last one it saw and choose a new target, so a
 * change of scale that has begun runs to its end first.
 */
#include "render/pipeline/DynamicResoluction.h"

#include "render/pipeline/SystemInfos.h"
#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/settings/ModulesSetting.h"

#include <algorithm>

namespace SrpEngine {

// Takes effect at once and, unlike `TweenScaleTo`, without limits.
void DynamicResoluction::SetScale(float scale) { curScale = targetScale = scale; }

void DynamicResoluction::TweenScaleTo(float scale, float speedPerFrame) {
    targetScale = std::clamp(scale, 0.1f, 1.0f);
    speed = speedPerFrame;
}

void DynamicResoluction::Execute(const PipelineContext& pipelineContext) {
    if (!pipelineContext.modulesSetting->dynamicResoluction.useDynaimcResoluction || !SystemInfos::IsSupportsDynamicScale()) return;
    if (curScale == targetScale || speed == 0) return CheckAutoScale(pipelineContext);
    const float way = targetScale - curScale;
    // The last step covers just the rest: from 0.75 to 1 at speed 0.1 the scale goes 0.85, 0.95,
    // 1. The speed must not be negative, since the lower bound would then exceed the upper.
    curScale += std::clamp(way, -speed, speed);
}

void DynamicResoluction::CheckAutoScale(const PipelineContext& pipelineContext) {
    const Modules::DynamicResoluctionSetting& setting = pipelineContext.modulesSetting->dynamicResoluction;
    if (!setting.useAutoScaleInCameraMove) return;
    const Vector3 position = Cameras::GetMainCameraPosition();
    const bool isResting = std::exchange(oldMainCameraPosition, position) == position;
    if (isResting)
        TweenScaleTo(1, setting.autoResumeSpeed);
    else
        TweenScaleTo(setting.autoScaleMin, setting.autoScaleSpeed);
}

} // namespace SrpEngine
