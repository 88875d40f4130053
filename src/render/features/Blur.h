#pragma once

#include "render/pipeline/Features.h"

namespace SrpEngine {

// Blurs what the camera has drawn, in its place or into another target.
class Blur : public Sys::Object, public IFeature {
    ENGINE_TYPE(Blur, Sys::Object)

public:
    float blurFactor = 3; // of 1/512 of the picture's width

    void SetOverrideDestRt(const Target& destRt) { overrideDestRt = destRt; } // `Target::Picture()`: in its place

    void AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override;

private:
    Target overrideDestRt = Target::Picture();
};

} // namespace SrpEngine
