/*
 * Works out ambient occlusion in a texture of its own, blurs it in two steps and darkens the
 * picture with it. The settings class holds the values, and the effect class reads them anew in
 * AddPasses, packs them into material properties and queues four draws. It asks for a depth map
 * that includes transparent things.
 */
#include "render/pipeline/post/AmbientOcclusion.h"

#include "render/pipeline/settings/PipelineResources.h"
#include "render/pipeline/targets/RenderTextures.h"

namespace SrpEngine {

ENGINE_DESCRIBE(AmbientOcclusion) {
    type.Field("openSSAO", &AmbientOcclusion::openSSAO)
        .Field("mode", &AmbientOcclusion::mode)
        .Field("radius", &AmbientOcclusion::radius)
        .Field("quaility", &AmbientOcclusion::quaility)
        .Field("intensity", &AmbientOcclusion::intensity)
        .Field("color", &AmbientOcclusion::color);
}

class AmbientOcclusionPost : public PostEffect {
    ENGINE_TYPE(AmbientOcclusionPost, PostEffect)

public:
    AmbientOcclusionPost() : PostEffect(PostProcessingFlag::AmbientOcclusion) {}
    bool IsOpening() override { return Values<AmbientOcclusion>().IsActive(); }
    AttributeFlag GetAttributeFlag() const override { return AttributeFlag::IncludeTransparentDepthMap; }
    void AddPasses(EffectPasses& passes, PipelineContext& pipelineContext, UberPass& uber) override;
};
ENGINE_DESCRIBE(AmbientOcclusionPost) {}

// The uber pass is left out: the darkening is a draw of its own at the end, not a part of the
// joint one.
void AmbientOcclusionPost::AddPasses(EffectPasses& passes, PipelineContext& pipelineContext, UberPass&) {
    static const PropertyName params("_ScreenSpaceOcclusionParams"), color("_ScreenSpaceOcclusionColor");
    static const PropertyName result("_ScreenSpaceOcclusionTexture"), between("_SSAO_Tex2");
    // These numbers are used as pass indices, so their order must match the passes in the shader.
    enum Pass { Occlusion, Across, Down, Copy, Darken };
    const AmbientOcclusion& values = Values<AmbientOcclusion>();
    const RtDimensionSize mode = values.mode.GetValue();
    const float radius = std::max(values.radius.GetValue(), 0.001f); // the shader divides by it
    Material& material = MaterialOf(pipelineContext, pipelineContext.resources->postShaders.ambientOcclusion);
    // The mode's number is divided by 100, so the shader receives the resolution as a share, 0.5
    // for a value of 50.
    material.SetVector(params, {values.intensity.GetValue(), radius, static_cast<float>(mode) / 100,
                                static_cast<float>(values.quaility.GetValue())});
    material.SetColor(color, values.color.GetValue());

    passes.Name("AmbientOcclusion");
    const RenderTextureDescriptor size = RenderTextures::GetColorRtDescriptor(pipelineContext, mode, false);
    // Two textures are enough for three steps: the sideways blur goes into the second one, and the
    // downward blur returns to the first. A draw cannot read the texture that it writes, so they
    // have to alternate. The blurred result thus ends in the texture named by result.
    const Target occlusion = passes.Texture(result, size), across = passes.Texture(between, size);
    passes.Draw({.material = &material, .pass = Occlusion, .source = Target::None(), .target = occlusion});
    passes.Draw({.material = &material, .pass = Across, .source = occlusion, .target = across});
    passes.Draw({.material = &material, .pass = Down, .source = across, .target = occlusion});
    // With no source given, the shader has to find the occlusion by its global name.
    passes.Draw({.material = &material, .pass = Darken, .source = Target::None()});
}

} // namespace SrpEngine
