/*
 * Moves an edge outwards from the object, or back to it, and hands its distance, colours and
 * centre to the shaders through the camera's values. Each Execute first advances the edge by the
 * time since the last one, so its path does not depend on the frame rate.
 */
#include "render/features/picture/SceneEffectGradientSetting.h"

#include "engine/platform/Time.h"

#include <cmath>

namespace SrpEngine {

ENGINE_DESCRIBE(SceneEffectGradientSetting) {
    type.Field("grayScale", &SceneEffectGradientSetting::grayScale)
        .Field("sceneColor", &SceneEffectGradientSetting::sceneColor)
        .Field("edgeColor", &SceneEffectGradientSetting::edgeColor)
        .Field("edgePow", &SceneEffectGradientSetting::edgePow)
        .Field("edgeWidth", &SceneEffectGradientSetting::edgeWidth)
        .Field("edgeMoveSpeed", &SceneEffectGradientSetting::edgeMoveSpeed)
        .Field("isReverse", &SceneEffectGradientSetting::isReverse)
        .Field("reverseSpeed", &SceneEffectGradientSetting::reverseSpeed)
        .Field("reverseDistance", &SceneEffectGradientSetting::reverseDistance);
}

void SceneEffectGradientSetting::OnEnable() {
    startTime = lastTime = Time::GetTime();
    edgeMoveDistance = 0;
    lastDir = isReverse;
    Features::Instance().AddFeature(*this, CameraTagFlag::MainCamera, PassEvent::BeforeEarlyDrawPass);
}

// Its speeds are meant for a step at each of 30 frames a second.
void SceneEffectGradientSetting::MoveEdge() {
    constexpr float farthest = 1e7f, nearest = 0.001f, steps = 30;
    const float now = Time::GetTime();
    // A change of direction restarts the clock. Turning back jumps to `reverseDistance`, while
    // turning outwards goes on from where the edge is.
    if (std::exchange(lastDir, isReverse) != isReverse) {
        startTime = lastTime = now;
        if (isReverse) edgeMoveDistance = reverseDistance;
    }
    const float before = std::exchange(lastTime, now) - startTime, after = now - startTime;
    // Stops the growth far out. The turn is handled before this, so the edge can still be called
    // back.
    if (edgeMoveDistance >= farthest) return;
    if (isReverse) {
        // The share of the distance that is left shrinks by the same factor in equal times: at
        // speed 1, one second leaves (29/30)^30, about 0.36, so 2000 becomes about 723. The clamp
        // keeps the base from going below 0 at speeds over 30.
        const float left = std::pow(1 - Maths::Clamp01(reverseSpeed / steps), steps * (after - before));
        edgeMoveDistance = Maths::Lerp(nearest, edgeMoveDistance, left);
    } else // faster by the square of the time
        edgeMoveDistance += edgeMoveSpeed * steps * (after * after * after - before * before * before) / 3;
}

void SceneEffectGradientSetting::Execute(PassEvent, PipelineContext& pipelineContext) {
    MoveEdge();
    const Vector3 center = transform->GetPosition();
    CameraValues& values = pipelineContext.cameraValues;
    values.SetKeyword("ENABLE_SCENE_GRADIENT", true);
    values.SetColor("_SceneGradEdgeColor", edgeColor);
    values.SetColor("_SceneGradColor", sceneColor);
    values.SetVector("_SceneGradRangeData", {edgeMoveDistance, edgeWidth, edgePow, grayScale});
    values.SetVector("_SceneGradCenter", {center.x, center.y, center.z, 0});
}

} // namespace SrpEngine
