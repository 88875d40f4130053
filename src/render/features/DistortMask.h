#pragma once

#include "render/pipeline/Features.h"
#include "render/pipeline/settings/PipelineQualitySetting.h"

namespace SrpEngine {

// Draws the things that distort what lies behind them into a mask.
class DistortMask : public Sys::Object, public IFeature {
    ENGINE_TYPE(DistortMask, Sys::Object)

public:
    void SetRT(const Target& target, RtDimensionSize size = RtDimensionSize::Full) { // as large as this share of the picture
        rt = target;
        rtDimensionSize = size;
    }

    void AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::Intermediate | AttributeFlag::SingleInPassEvent; }

private:
    Target rt = Target::None();
    RtDimensionSize rtDimensionSize = RtDimensionSize::Full;
};

} // namespace SrpEngine
