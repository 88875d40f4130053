/*
 * Adds rings to the picture without a pass of its own: it switches on a keyword of the joint pass
 * and gives it the numbers for the wave.
 */
#include "render/pipeline/post/Distortion.h"

namespace SrpEngine {

ENGINE_DESCRIBE(Distortion) {
    type.Field("mode", &Distortion::mode)
        .Field("waveStrength", &Distortion::waveStrength)
        .Field("totalFactor", &Distortion::totalFactor)
        .Field("waveWith", &Distortion::waveWith);
}

class DistortionPost : public PostEffect {
    ENGINE_TYPE(DistortionPost, PostEffect)

public:
    DistortionPost() : PostEffect(PostProcessingFlag::Distortion) {}
    bool IsOpening() override { return Values<Distortion>().IsActive(); }
    void AddPasses(EffectPasses&, PipelineContext&, UberPass& uber) override {
        static const PropertyName keyword("_DISTORTION_WAVE"), params("_Distortion_Params");
        const Distortion& values = Values<Distortion>();
        // The mode is not handed over, since IsActive lets only `Wave` through and the keyword
        // already stands for it.
        uber.Join(keyword).SetVector(params,
                                     {values.waveStrength.GetValue(), values.totalFactor.GetValue(), values.waveWith.GetValue(), 0});
    }
};
ENGINE_DESCRIBE(DistortionPost) {}

} // namespace SrpEngine
