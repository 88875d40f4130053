/*
 * Runs the features registered for the events before and after post-processing, one event directly
 * after the other, when a camera is rendered.
 */
#include "render/pipeline/passes/PostProcessing.h"

#include "render/pipeline/Features.h"

namespace SrpEngine {

void PostProcessing::Execute(ProcessStep step, PipelineContext& pipelineContext) {
    if (step != ProcessStep::CamerRender) return;
    Features::Instance().Execute(PassEvent::BeforeRenderingPostProcessing, pipelineContext);
    Features::Instance().Execute(PassEvent::AfterRenderingPostProcessing, pipelineContext);
}

} // namespace SrpEngine
