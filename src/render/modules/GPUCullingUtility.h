#pragma once

#include "render/pipeline/PipelineContext.h"

namespace SrpEngine::Culling {

// Gives culling kernels the view of the current camera. See `lib/Culling.glsl`.
struct GPUCullingUtility {
    static void UseFrustumCulling(const PipelineContext& pipelineContext, CommandBuffer& buffer, ComputeShader& cullingShader);
    // These only have an effect for the main camera.
    static void UseHizCulling(const PipelineContext& pipelineContext, CommandBuffer& buffer, ComputeShader& cullingShader, int kernel);
    static void UseBackfaceCulling(const PipelineContext& pipelineContext, CommandBuffer& buffer, ComputeShader& cullingShader);
    static void UseLodCulling(const PipelineContext& pipelineContext, CommandBuffer& buffer, ComputeShader& cullingShader);
    // Returns whether it is on. `cullingSize` -1: size and distance are those of the settings.
    static bool UseSizeCulling(const PipelineContext& pipelineContext, CommandBuffer& buffer, ComputeShader& cullingShader,
                               float cullingSize = -1, float cullingNear = 0);
};

} // namespace SrpEngine::Culling
