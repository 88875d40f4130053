#pragma once

#include "render/pipeline/PipelineContext.h"
#include "render/pipeline/settings/PipelineQualitySetting.h"

namespace SrpEngine {

enum class PostProcessingFlag {
    None = 0,
    Bloom = 1,
    DepthOfField = 2,
    ColorLut = 4,
    Distortion = 8,
    AmbientOcclusion = 16,
    RadiaBlur = 32,
    MotionBlur = 64,
};
ENGINE_ENUM(PostProcessingFlag, None, Bloom, DepthOfField, ColorLut, Distortion, AmbientOcclusion, RadiaBlur, MotionBlur)
template <> inline constexpr bool isFlags<PostProcessingFlag> = true;

// Which effects over the finished picture a quality can afford.
struct PipelinePostProcessingSetting {
    PostProcessingFlag scenePostProcessing = PostProcessingFlag::None; // of the main camera
    PostProcessingFlag uiPostProcessing = PostProcessingFlag::None;    // of screens, and of the figures on them
    RtDimensionSize bloomPrefilterSize = RtDimensionSize::Full;
    ColorRtForamt bloomPyramidFormat = ColorRtForamt::RGB111110Float; // RGB565 is faster
    int bloomPyramidSize = 8;                                         // the most levels, 1 to 8

    PostProcessingFlag GetFlags(const PipelineContext& pipelineContext) const; // of the context's camera

    static void Describe(TypeBuilder<PipelinePostProcessingSetting>& type);
};

} // namespace SrpEngine
