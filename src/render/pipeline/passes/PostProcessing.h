#pragma once

#include "render/pipeline/PipelineContext.h"

namespace SrpEngine {

// Effects over the finished picture of a camera.
class PostProcessing : public IExecute {
public:
    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;
};

} // namespace SrpEngine
