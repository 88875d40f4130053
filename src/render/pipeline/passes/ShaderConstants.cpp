/*
 * Sets global shader values at two rates: the scene's shadow colour when MonitorRenderBegin comes,
 * and the camera's rotation for each camera that is rendered.
 */
#include "render/pipeline/passes/ShaderConstants.h"

#include "engine/graphics/Shader.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/scene/RenderSettings.h"

namespace SrpEngine {

void ShaderConstants::Execute(ProcessStep step, PipelineContext& pipelineContext) {
    if (step == ProcessStep::MonitorRenderBegin) SetSceneValues();
    if (step == ProcessStep::CamerRender) SetCameraValues(*pipelineContext.camera);
}

void ShaderConstants::SetSceneValues() {
    const bool isLinear = QualitySettings::activeColorSpace == ColorSpace::Linear;
    const RenderSettings& settings = RenderSettings::Active();
    static const PropertyName shadow("_SubtractiveShadowColor");
    // The colour is converted only for linear rendering, where shaders calculate with linear
    // values; in gamma space it goes out as it is stored.
    Shader::Globals().SetColor(shadow, isLinear ? settings.subtractiveShadowColor.ToLinear() : settings.subtractiveShadowColor);
}

void ShaderConstants::SetCameraValues(const Camera& camera) {
    static const PropertyName rotation("_CameraRotation");
    Shader::Globals().SetMatrix(rotation, Matrix4x4::Rotate(camera.transform->GetRotation()));
}

} // namespace SrpEngine
