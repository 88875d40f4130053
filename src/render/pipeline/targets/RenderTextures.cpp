/*
 * Works out sizes, formats and depth bits for the pipeline's textures. The descriptor methods go
 * through `Describe`, which takes the size from the current camera, so they have to be called
 * while that camera is the one being drawn. Only the `GetRWTexture` methods create textures, and
 * they take their size from the caller.
 */
#include "render/pipeline/targets/RenderTextures.h"

#include "render/pipeline/cameras/Cameras.h"

namespace SrpEngine {

int RenderTextures::Scale(RtDimensionSize size, int pixels) {
    // The factor 0.01f is not exact, and the cut-off makes that visible. A size of 100 still gives
    // a share of exactly 1, but 80 gives slightly less than 0.8. Dividing by 100 instead would
    // change some sizes by a pixel.
    const float share = static_cast<float>(size) * 0.01f;
    return Maths::ToInt(share * static_cast<float>(pixels));
}

void RenderTextures::GetRenderTextureSize(RtDimensionSize size, int& width, int& height) {
    // Each side is cut off by itself: 80 % of 1920x1080 are 1535x863.
    width = Scale(size, Cameras::GetCameraWidth());
    height = Scale(size, Cameras::GetCamerHeight());
}

RenderTextureFormat RenderTextures::GetRenderTextureFormat(ColorRtForamt format, bool isNeedAlpha) {
    using enum ColorRtForamt;
    // Alpha is settled first, so the fallbacks below start from the replaced format.
    // RGB111110Float with alpha becomes ARGBHalf and, if the card lacks that, Default.
    if (isNeedAlpha && (format == DefaultHDR || format == RGB111110Float)) format = ARGBHalf;
    if (isNeedAlpha && format == RGB565) format = Default;
    // The cast needs both enums to use the same values for the same formats.
    const auto wanted = static_cast<RenderTextureFormat>(format);
    if (RenderTexture::Supports(wanted)) return wanted;
    switch (format) {
    case ARGBHalf:
    case RGB565: return RenderTextureFormat::Default;
    case RGB111110Float: return RenderTextureFormat::DefaultHDR;
    case RHalf: return RenderTextureFormat::RFloat;
    // Formats without a fallback are returned even though they are not supported.
    default: return wanted;
    }
}

int RenderTextures::GetDepthBit(const PipelineContext& pipelineContext) {
    const PipelineQualitySetting& quality = *pipelineContext.quality;
    const DepthBit wanted = pipelineContext.IsMainCamera() ? quality.mainCameraDepthBit
                            : pipelineContext.IsUICamera() ? quality.uiCameraDepthBit
                                                           : DepthBit::DepthStencil32;
    // A zero setting counts as not set and gives 32 bits, as for cameras that are neither main nor
    // UI.
    return static_cast<int>(wanted == DepthBit{} ? DepthBit::DepthStencil32 : wanted);
}

static RenderTextureDescriptor Describe(RtDimensionSize size, RenderTextureFormat format, int depthBufferBits = 0) {
    RenderTextureDescriptor descriptor{.colorFormat = format, .depthBufferBits = depthBufferBits};
    RenderTextures::GetRenderTextureSize(size, descriptor.width, descriptor.height);
    return descriptor;
}

RenderTextureDescriptor RenderTextures::GetColorRtDescriptor(const PipelineContext& pipelineContext, RtDimensionSize size, bool needAlpha) {
    return Describe(size, GetRenderTextureFormat(pipelineContext.quality->colorFormat, needAlpha));
}

RenderTextureDescriptor RenderTextures::GetHDRColorRtDescriptor(const PipelineContext& pipelineContext, RtDimensionSize size,
                                                                bool needAlpha) {
    const PipelineQualitySetting& quality = *pipelineContext.quality;
    return Describe(size, GetRenderTextureFormat(quality.isHDR ? quality.hdrColorFormat : quality.colorFormat, needAlpha));
}

RenderTextureDescriptor RenderTextures::GetDepthRtDescriptor(RtDimensionSize size, int depthBufferBits) {
    return Describe(size, RenderTextureFormat::Depth, depthBufferBits);
}

RenderTextureDescriptor RenderTextures::GetGPUDepthRtDescriptor(RtDimensionSize size, int depthBufferBits) {
    RenderTextureDescriptor descriptor = Describe(size, RenderTextureFormat::RFloat, depthBufferBits);
    descriptor.enableRandomWrite = true;
    return descriptor;
}

Ref<RenderTexture> RenderTextures::GetRWTexture(int width, int height, const std::string& name, RenderTextureFormat format) {
    // The texture may thus have another format than the one asked for.
    const RenderTextureFormat writable = RenderTexture::SupportsRandomWrite(format) ? format : RenderTextureFormat::RFloat;
    const Ref<RenderTexture> texture =
        RenderTexture::GetTemporary({.width = width, .height = height, .colorFormat = writable, .enableRandomWrite = true});
    texture->name = name;
    // Reads must return the stored numbers, not a blend of neighbours.
    texture->filterMode = FilterMode::Point;
    texture->Create();
    return texture;
}

Ref<RenderTexture> RenderTextures::GetRWTexture(int count, const std::string& name, RenderTextureFormat format) {
    constexpr int row = 2048;
    // 5000 numbers need 5000 / 2048 + 1 = 3 rows. The added row covers the remainder and keeps the
    // height above zero for a count of 0. Exact multiples get a spare row.
    return GetRWTexture(row, count / row + 1, name, format);
}

} // namespace SrpEngine
