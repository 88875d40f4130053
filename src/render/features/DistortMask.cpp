#include "render/features/DistortMask.h"

#include "render/pipeline/RenderPipelineUtil.h"
#include "render/pipeline/passes/ShaderConstants.h"
#include "render/pipeline/targets/RenderTarget.h"

namespace SrpEngine {

ENGINE_DESCRIBE(DistortMask) {}

void DistortMask::Execute(PassEvent, PipelineContext& pipelineContext) {
    RenderTarget& targets = RenderTarget::Instance();
    targets.PushColorRt(pipelineContext, rt, RenderBufferAction::ColorOnlyStoreClearColor, RenderBufferAction::DepthLoadStore);
    DrawingSettings drawing =
        RenderPipelineUtil::CreateDrawingSettings(pipelineContext, {&ShaderTagIds::BaseOnly, 1}, SortingCriteria::Transparent);
    drawing.perObjectData = 0;
    const FilteringSettings filtering =
        RenderPipelineUtil::CreateFilteringSettings(pipelineContext, transparentQueues, -1, RenderingLayerMask::Distort);
    pipelineContext.context->DrawRenderers(pipelineContext.cullingResults, drawing, filtering);
    targets.Pop(pipelineContext);
}

} // namespace SrpEngine
