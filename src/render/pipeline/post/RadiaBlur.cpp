/*
 * Draws the radial blur as a full pass of its own. `RadiaBlur` holds the values that volumes set,
 * and `RadiaBlurPost` copies them onto a material from the pipeline's resources. `PostProcessing`
 * finds `RadiaBlurPost` through its base type, which is why the class can stay private to this
 * source file.
 */
#include "render/pipeline/post/RadiaBlur.h"

#include "render/pipeline/settings/PipelineResources.h"

namespace SrpEngine {

ENGINE_DESCRIBE(RadiaBlur) {
    type.Field("blurFactor", &RadiaBlur::blurFactor)
        .Field("blurCenter", &RadiaBlur::blurCenter)
        .Field("shakeStrength", &RadiaBlur::shakeStrength)
        .Field("distortSpeed", &RadiaBlur::distortSpeed)
        .Field("distortStrength", &RadiaBlur::distortStrength)
        .Field("additionalColor", &RadiaBlur::additionalColor);
}

class RadiaBlurPost : public PostEffect {
    ENGINE_TYPE(RadiaBlurPost, PostEffect)

public:
    // The flag both lets the pipeline's settings switch the effect off and places it between
    // `Distortion` and `MotionBlur`.
    RadiaBlurPost() : PostEffect(PostProcessingFlag::RadiaBlur) {}
    // Depends on the blur factor alone: with a factor of 0 nothing is drawn, even if shake or
    // distortion are set.
    bool IsOpening() override { return Values<RadiaBlur>().IsActive(); }
    void AddPasses(EffectPasses& passes, PipelineContext& pipelineContext, UberPass& uber) override;
};
ENGINE_DESCRIBE(RadiaBlurPost) {}

// Leaves the uber pass unused, as this effect draws with its own material.
void RadiaBlurPost::AddPasses(EffectPasses& passes, PipelineContext& pipelineContext, UberPass&) {
    static const PropertyName factor("_BlurFactor"), center("_BlurCenter"), shake("_ShakeStrength"), keyword("_DISTORTION"),
        speed("_DistortSpeed"), strength("_DistortStrength"), color("_AdditionalColor");
    const RadiaBlur& values = Values<RadiaBlur>();
    const Ref<Material>& material = pipelineContext.resources->postMaterials.radiaBlurMat;
    if (!material) throw std::runtime_error("the pipeline's resources name no `postMaterials.radiaBlurMat`");
    const Vector2& middle = values.blurCenter.GetValue();
    material->SetFloat(factor, values.blurFactor.GetValue());
    material->SetVector(center, {middle.x, middle.y, 0, 0});
    material->SetFloat(shake, values.shakeStrength.GetValue());
    // One value above 0 is enough: speed 0 with strength 0.3 still turns the keyword on, and both
    // are written.
    if (values.distortSpeed.GetValue() > 0 || values.distortStrength.GetValue() > 0) {
        material->EnableKeyword(keyword);
        material->SetFloat(speed, values.distortSpeed.GetValue());
        material->SetFloat(strength, values.distortStrength.GetValue());
        material->SetColor(color, values.additionalColor.GetValue());
    } else
        material->DisableKeyword(keyword);
    passes.Name("PostPosing RadiaBlur");
    passes.Draw({.material = material.Get()});
}

} // namespace SrpEngine
