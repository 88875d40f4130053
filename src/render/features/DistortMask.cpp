#include "render/features/DistortMask.h"

#include "render/pipeline/RenderPipelineUtil.h"
#include "render/pipeline/passes/ShaderConstants.h"

namespace SrpEngine {

ENGINE_DESCRIBE(DistortMask) {}

void DistortMask::AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) {
    DrawingSettings drawing =
        RenderPipelineUtil::CreateDrawingSettings(pipelineContext, {&ShaderTagIds::BaseOnly, 1}, SortingCriteria::Transparent);
    drawing.perObjectData = 0;
    const FilteringSettings filtering =
        RenderPipelineUtil::CreateFilteringSettings(pipelineContext, transparentQueues, -1, RenderingLayerMask::Distort);
    passes.DrawInto(rt, Color::clear, true).DrawRenderers(pipelineContext.cullingResults, drawing, filtering);
}

} // namespace SrpEngine
