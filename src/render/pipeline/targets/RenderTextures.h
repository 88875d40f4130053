#pragma once

#include "render/pipeline/PipelineContext.h"
#include "render/pipeline/settings/PipelineQualitySetting.h"

namespace SrpEngine {

// Textures of the pipeline. Sizes are shares of the pixels that the current camera really draws.
struct RenderTextures {
    static int Scale(RtDimensionSize size, int pixels); // cut off, never rounded: 80 % of 1920 are 1535
    static void GetRenderTextureSize(RtDimensionSize size, int& width, int& height);
    // Returns the nearest format that the card has, with alpha if needed.
    static RenderTextureFormat GetRenderTextureFormat(ColorRtForamt format, bool isNeedAlpha);
    static int GetDepthBit(const PipelineContext& pipelineContext); // of the current camera

    // These have no depth buffer.
    static RenderTextureDescriptor GetColorRtDescriptor(const PipelineContext& pipelineContext, RtDimensionSize size, bool needAlpha);
    static RenderTextureDescriptor GetHDRColorRtDescriptor(const PipelineContext& pipelineContext, RtDimensionSize size, bool needAlpha);
    static RenderTextureDescriptor GetDepthRtDescriptor(RtDimensionSize size, int depthBufferBits);
    // Stores depth as a number that kernels can write.
    static RenderTextureDescriptor GetGPUDepthRtDescriptor(RtDimensionSize size, int depthBufferBits);

    // Textures of numbers that kernels write and shaders read. The caller must release them as temporary textures.
    static Ref<RenderTexture> GetRWTexture(int width, int height, const std::string& name, RenderTextureFormat format);
    static Ref<RenderTexture> GetRWTexture(int count, const std::string& name, RenderTextureFormat format); // 2048 a row
};

} // namespace SrpEngine
