#pragma once

#include "render/pipeline/Features.h"
#include "render/pipeline/settings/PipelineQualitySetting.h"

namespace SrpEngine {

// Copies what the camera has drawn: into the global texture `_GrabTexture`, which lasts as long as the camera draws, or into another
// target.
class Grab : public Sys::Object, public IFeature {
    ENGINE_TYPE(Grab, Sys::Object)

public:
    void SetOverrideDestRt(const Target& destRt) { overrideDestRt = destRt; } // none: the global texture
    void SetRtDimensionSize(RtDimensionSize size) { rtDimensionSize = size; } // these two: of the global texture
    void SetColorRtFormat(ColorRtForamt format) { colorRtForamt = format; }

    void AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override;

private:
    Target overrideDestRt = Target::None();
    RtDimensionSize rtDimensionSize = RtDimensionSize::Full;
    ColorRtForamt colorRtForamt = ColorRtForamt::Default;
};

} // namespace SrpEngine
