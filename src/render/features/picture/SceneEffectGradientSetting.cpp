#include "render/features/picture/SceneEffectGradientSetting.h"

#include "engine/platform/Time.h"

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
    startTime = Time::GetTime();
    edgeMoveDistance = 0;
    lastDir = isReverse;
    Features::Instance().AddFeature(*this, CameraTagFlag::MainCamera, PassEvent::BeforeEarlyDrawPass);
}

void SceneEffectGradientSetting::MoveEdge() {
    constexpr float farthest = 1e7f, nearest = 0.001f;
    const float now = Time::GetTime();
    if (std::exchange(lastDir, isReverse) != isReverse) {
        startTime = now;
        if (isReverse) {
            lastTime = now;
            edgeMoveDistance = reverseDistance;
        }
    }
    if (edgeMoveDistance >= farthest) return;
    if (isReverse)
        edgeMoveDistance = Maths::Lerp(edgeMoveDistance, nearest, (now - std::exchange(lastTime, now)) * reverseSpeed);
    else
        edgeMoveDistance += edgeMoveSpeed * (now - startTime) * (now - startTime);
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
