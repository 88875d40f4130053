#include "render/features/Blur.h"

#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/settings/PipelineResources.h"
#include "render/pipeline/targets/RenderTarget.h"
#include "render/pipeline/targets/RenderTextures.h"

namespace SrpEngine {

ENGINE_DESCRIBE(Blur) {}

void Blur::Execute(PassEvent, PipelineContext& pipelineContext) {
    static const PropertyName between("_BlurTexture"), offsets("_Offsets");
    Material* material = pipelineContext.resources->featureMaterials.blur.Get();
    if (!material) return;
    const Target source = RenderTarget::Instance().GetActiveColorRT();
    const Target destination = overrideDestRt == Target::None() ? source : overrideDestRt;
    const float step = blurFactor / 512,
                aspect = static_cast<float>(Cameras::GetCameraWidth()) / static_cast<float>(Cameras::GetCamerHeight());
    pipelineContext.Record("BlurFeature", [&](CommandBuffer& buffer) {
        buffer.GetTemporary(between, RenderTextures::GetColorRtDescriptor(pipelineContext, RtDimensionSize::Full, false));
        material->SetVector(offsets, {0, step, 0, 0});
        buffer.Blit(source, Target::Named(between.id), material);
        material->SetVector(offsets, {step / aspect, 0, 0, 0});
        buffer.Blit(Target::Named(between.id), destination, material);
        buffer.ReleaseTemporary(between);
    });
    RenderTarget::Instance().RevertRenderTarget(pipelineContext);
}

AttributeFlag Blur::GetAttributeFlag(PipelineContext&) {
    using enum AttributeFlag;
    return overrideDestRt == Target::None() ? Intermediate | SingleInPassEvent : Intermediate;
}

} // namespace SrpEngine
