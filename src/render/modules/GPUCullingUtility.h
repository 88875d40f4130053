#pragma once

#include "render/pipeline/PipelineContext.h"

namespace SrpEngine::Culling {

// Tells culling kernels what the current camera sees. See `lib/Culling.glsl`.
struct GPUCullingUtility {
    static void UseFrustumCulling(const PipelineContext& pipelineContext, CommandBuffer& buffer, ComputeShader& cullingShader);
};

} // namespace SrpEngine::Culling
