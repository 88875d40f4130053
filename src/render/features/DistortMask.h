#pragma once

#include "render/pipeline/Features.h"

namespace SrpEngine {

// Draws the things that distort what lies behind them into a mask.
class DistortMask : public Sys::Object, public IFeature {
    ENGINE_TYPE(DistortMask, Sys::Object)

public:
    void SetRT(const Target& target) { rt = target; } // as large as the camera's picture, so that solid things hide them

    void AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::Intermediate | AttributeFlag::SingleInPassEvent; }

private:
    Target rt = Target::None();
};

} // namespace SrpEngine
