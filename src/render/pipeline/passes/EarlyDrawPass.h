#pragma once

#include "render/pipeline/PipelineContext.h"

namespace SrpEngine {

// Binds the target into which the camera draws.
class EarlyDrawPass : public IExecute {
public:
    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;
    void OnCameraRenderExecuteComplete(PipelineContext& pipelineContext);
};

} // namespace SrpEngine
