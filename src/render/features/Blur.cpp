/*
 * Blurs in two draws along one axis each: vertically into a texture in between, then horizontally
 * from there into the destination, which is the picture itself unless another target was set.
 */
#include "render/features/Blur.h"

#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/settings/PipelineResources.h"
#include "render/pipeline/targets/RenderTextures.h"

namespace SrpEngine {

ENGINE_DESCRIBE(Blur) {}

void Blur::AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) {
    static const PropertyName offsets("_Offsets");
    Material* material = pipelineContext.resources->featureMaterials.blur.Get();
    if (!material) return;
    passes.Name("BlurFeature");
    const Target between =
        passes.Texture("_BlurTexture", RenderTextures::GetColorRtDescriptor(pipelineContext, RtDimensionSize::Full, false));
    // With a blurFactor of 3 the step is 3/512, about 0.0059. On a 1920 by 1080 picture that is
    // 6.3 pixels of its height and, divided by the aspect of 1.78, also 6.3 pixels of its width.
    const float step = blurFactor / 512,
                aspect = static_cast<float>(Cameras::GetCameraWidth()) / static_cast<float>(Cameras::GetCamerHeight());
    material->SetVector(offsets, {0, step, 0, 0});
    passes.Draw({.material = material, .target = between});
    material->SetVector(offsets, {step / aspect, 0, 0, 0});
    passes.Draw({.material = material, .source = between, .target = overrideDestRt});
}

AttributeFlag Blur::GetAttributeFlag(PipelineContext&) {
    using enum AttributeFlag;
    return overrideDestRt == Target::Picture() ? Intermediate | SingleInPassEvent : Intermediate;
}

} // namespace SrpEngine
