#include "render/pipeline/passes/EarlyDrawPass.h"

#include "render/pipeline/Features.h"
#include "render/pipeline/targets/RenderTarget.h"

namespace SrpEngine {

void EarlyDrawPass::Execute(ProcessStep step, PipelineContext& pipelineContext) {
    if (step != ProcessStep::CamerRender) return;
    Features::Instance().Execute(PassEvent::BeforeEarlyDrawPass, pipelineContext);
    // Later cameras draw over this one's picture, so it must lie where they will draw.
    if (pipelineContext.camerasAttributeFlag & AttributeFlag::Intermediate)
        RenderTarget::Instance().PushIntermediate(pipelineContext);
    else
        RenderTarget::Instance().PushCamera(pipelineContext);
}

void EarlyDrawPass::OnCameraRenderExecuteComplete(PipelineContext& pipelineContext) { RenderTarget::Instance().PopCamera(pipelineContext); }

} // namespace SrpEngine
