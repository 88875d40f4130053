/*
 * Blurs the finished picture in one pass with its own material. A blur gathers several pixels, so
 * it does not fit the joint pass, which is for effects that only change colours or shift places.
 */
#include "render/pipeline/post/MotionBlur.h"

#include "render/pipeline/settings/PipelineResources.h"

namespace SrpEngine {

ENGINE_DESCRIBE(MotionBlur) { type.Field("blurSpread", &MotionBlur::blurSpread).Field("waveStrength", &MotionBlur::waveStrength); }

class MotionBlurPost : public PostEffect {
    ENGINE_TYPE(MotionBlurPost, PostEffect)

public:
    MotionBlurPost() : PostEffect(PostProcessingFlag::MotionBlur) {}
    bool IsOpening() override { return Values<MotionBlur>().IsActive(); }
    void AddPasses(EffectPasses& passes, PipelineContext& pipelineContext, UberPass&) override {
        static const PropertyName distance("_fSampleDist"), strength("_fSampleStrength");
        const MotionBlur& values = Values<MotionBlur>();
        Material& material = MaterialOf(pipelineContext, pipelineContext.resources->postShaders.motionBlur);
        // The material belongs to the pipeline and is kept, so both values are written anew before
        // the draw.
        material.SetFloat(distance, values.blurSpread.GetValue());
        material.SetFloat(strength, values.waveStrength.GetValue());
        passes.Name("PostPosing MotionBlur");
        passes.Draw({.material = &material});
    }
};
ENGINE_DESCRIBE(MotionBlurPost) {}

} // namespace SrpEngine
