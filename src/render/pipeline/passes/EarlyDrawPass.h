#pragma once

#include "render/pipeline/PipelineContext.h"

namespace SrpEngine {

// Binds what the camera draws into.
class EarlyDrawPass : public IExecute {
public:
    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;
    void OnCameraRenderExecuteComplete(PipelineContext& pipelineContext);
};

} // namespace SrpEngine
