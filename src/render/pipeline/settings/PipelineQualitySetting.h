#pragma once

#include "engine/graphics/device/RenderTexture.h"
#include "render/pipeline/Flags.h"

namespace SrpEngine {

enum class SRPQualityLevel { Perfect = 0, Good = 1, Normal = 2, Low = 3 };
ENGINE_ENUM(SRPQualityLevel, Perfect, Good, Normal, Low)

// The highest level of detail that shaders may have.
enum class ShaderQuality { Default = 300, Mid = 200, Low = 100 };
ENGINE_ENUM(ShaderQuality, Default, Mid, Low)

// `RenderTextureFormat`s that pictures may have. The dearest first: DefaultHDR, ARGBHalf, RGB111110Float, Default, RGB565.
enum class ColorRtForamt { DefaultHDR = 9, RGB111110Float = 22, ARGBHalf = 2, Default = 7, RGB565 = 4, RHalf = 15, RFloat = 14 };
ENGINE_ENUM(ColorRtForamt, DefaultHDR, RGB111110Float, ARGBHalf, Default, RGB565, RHalf, RFloat)

// Sizes in percent of the camera's pixels, along each side.
enum class RtDimensionSize {
    Full = 100,
    Percent90 = 90,
    Percent80 = 80,
    Percent70 = 70,
    Percent60 = 60,
    Percent50 = 50,
    Percent40 = 40,
    Percent30 = 30,
    Percent20 = 20,
    Percent10 = 10,
};
ENGINE_ENUM(RtDimensionSize, Full, Percent90, Percent80, Percent70, Percent60, Percent50, Percent40, Percent30, Percent20, Percent10)

enum class DepthBit { DepthStencil32 = 32, DepthStencil24 = 24, Depth16 = 16 };
ENGINE_ENUM(DepthBit, DepthStencil32, DepthStencil24, Depth16)

enum class MasterTextureLimit { FullRes = 0, HalfRes = 1, QuarterRes = 2 };
ENGINE_ENUM(MasterTextureLimit, FullRes, HalfRes, QuarterRes)

// The passes in which a renderer takes part. One that has only limit layers is drawn where the quality is good enough.
enum class RenderingLayerMask : uint32_t {
    Default = 1,
    Reflection = 2,
    ShadowCaster = 4,
    DefaultMidLod = 8,
    Distort = 16,
    DefaultLimitInPQ = 32,
    DefaultLimitInGQ = 64,
    DefaultLimitInNQ = 128,
    PVSEditorInVisible = 256,
    ShadowReceive = 512,
};
ENGINE_ENUM(RenderingLayerMask, Default, Reflection, ShadowCaster, DefaultMidLod, Distort, DefaultLimitInPQ, DefaultLimitInGQ,
            DefaultLimitInNQ, PVSEditorInVisible, ShadowReceive)
template <> inline constexpr bool isFlags<RenderingLayerMask> = true;

struct PipelineQualitySetting {
    SRPQualityLevel qualityLevel = SRPQualityLevel::Perfect;
    bool isHDR = false;
    ColorRtForamt hdrColorFormat = ColorRtForamt::DefaultHDR; // of intermediate pictures, as the next one
    ColorRtForamt colorFormat = ColorRtForamt::Default;
    ShaderQuality shaderQuality = ShaderQuality::Default;
    MasterTextureLimit masterTextureLimit = MasterTextureLimit::FullRes; // taken over when the pipeline starts
    RtDimensionSize mainCameraResolution = RtDimensionSize::Full;
    RtDimensionSize mainCameraTransparentResolution = RtDimensionSize::Full; // a smaller one makes effects cheaper and coarser
    RtDimensionSize uiCameraResolution = RtDimensionSize::Full;
    DepthBit mainCameraDepthBit = DepthBit::DepthStencil32;
    DepthBit copyDepthBit = DepthBit::DepthStencil32;
    DepthBit uiCameraDepthBit = DepthBit::DepthStencil32; // screens need the stencil
    bool useHighQualityLevel = false;                     // while a screen is open

    SRPQualityLevel GetLevel() const { return useHighQualityLevel ? SRPQualityLevel::Perfect : qualityLevel; } // in force

    static void Describe(TypeBuilder<PipelineQualitySetting>& type);
};

} // namespace SrpEngine
