#pragma once

#include "render/pipeline/PipelineContext.h"

namespace SrpEngine::Culling {

// Tells culling kernels what the current camera sees. See `lib/Culling.glsl`.
struct GPUCullingUtility {
    static void UseFrustumCulling(const PipelineContext& pipelineContext, CommandBuffer& buffer, ComputeShader& cullingShader);
    // These only act for the main camera.
    static void UseHizCulling(const PipelineContext& pipelineContext, CommandBuffer& buffer, ComputeShader& cullingShader, int kernel);
    static void UseBackfaceCulling(const PipelineContext& pipelineContext, CommandBuffer& buffer, ComputeShader& cullingShader);
    static void UseLodCulling(const PipelineContext& pipelineContext, CommandBuffer& buffer, ComputeShader& cullingShader);
    // True if it is on. -1: as large and as near as the settings say.
    static bool UseSizeCulling(const PipelineContext& pipelineContext, CommandBuffer& buffer, ComputeShader& cullingShader,
                               float cullingSize = -1, float cullingNear = 0);
};

} // namespace SrpEngine::Culling
