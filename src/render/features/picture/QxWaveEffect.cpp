/*
 * Draws a wave pass over the picture of the camera on the same object, before post-processing.
 * OnStart settles the material and reports problems, while CanDraw decides for each camera whether
 * the effect asks for an intermediate picture and adds its pass.
 */
#include "render/features/picture/QxWaveEffect.h"

#include "core/files/PathUtilities.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"

namespace Client {

ENGINE_DESCRIBE(QxWaveEffect) {
    type.Field("shader", &QxWaveEffect::shader)
        .Field("material", &QxWaveEffect::material)
        .Field("waveStrength", &QxWaveEffect::waveStrength)
        .Field("totalFactor", &QxWaveEffect::totalFactor)
        .Field("waveWith", &QxWaveEffect::waveWith);
}

void QxWaveEffect::OnEnable() {
    using namespace SrpEngine;
    Features::Instance().AddFeature(*this, CameraTagFlag::MainCamera, PassEvent::BeforeRenderingPostProcessing);
}

void QxWaveEffect::OnStart() {
    const auto tell = [&](auto log, const char* text) {
        log(Format("[QxWaveEffect] {0} {1}!", text, PathUtilities::GetHierarchyName(*transform)), this);
    };
    // A given material wins; the shader is used only when there is none.
    if (!material && shader) material = New<Material>(*shader);
    if (!material) return tell(&Debug::LogError, "doesn't has a shader nor a material at");
    if (!material->GetShader() || !material->GetShader()->IsSupported()) tell(&Debug::LogWarning, "shader not supported at");
}

// The feature is registered for the main camera's tag, so the last test keeps it off cameras on
// other objects. The material and shader are tested first because each later test reaches through
// them.
bool QxWaveEffect::CanDraw(const PipelineContext& pipelineContext) const {
    return material && material->GetShader() && material->GetShader()->IsSupported() && pipelineContext.camera->sceneObject == sceneObject;
}

AttributeFlag QxWaveEffect::GetAttributeFlag(PipelineContext& pipelineContext) {
    // Uses the same test as AddPasses, so the intermediate picture is asked for only when the pass
    // will be drawn.
    return CanDraw(pipelineContext) ? AttributeFlag::Intermediate : AttributeFlag::None;
}

void QxWaveEffect::AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) {
    if (!CanDraw(pipelineContext)) return;
    material->SetFloat("_WaveStrength", waveStrength);
    material->SetFloat("_TotalFactor", totalFactor);
    material->SetFloat("_WaveWith", waveWith);
    passes.Name("QxWave");
    passes.Draw({.material = material.Get(), .pass = 0});
}

} // namespace Client
