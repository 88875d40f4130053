/*
 * Tells the type system which fields a quality has: its level, picture formats, resolutions, depth
 * bits and shader limits.
 */
#include "render/pipeline/settings/PipelineQualitySetting.h"

namespace SrpEngine {

void PipelineQualitySetting::Describe(TypeBuilder<PipelineQualitySetting>& type) {
    // The stored level and the switch useHighQualityLevel are described separately, because
    // GetLevel combines them without changing either. With qualityLevel Low and the switch on, it
    // returns Perfect; with the switch off again, it returns Low.
    type.Field("qualityLevel", &PipelineQualitySetting::qualityLevel)
        .Field("isHDR", &PipelineQualitySetting::isHDR)
        .Field("hdrColorFormat", &PipelineQualitySetting::hdrColorFormat)
        .Field("colorFormat", &PipelineQualitySetting::colorFormat)
        .Field("shaderQuality", &PipelineQualitySetting::shaderQuality)
        .Field("masterTextureLimit", &PipelineQualitySetting::masterTextureLimit)
        .Field("mainCameraResolution", &PipelineQualitySetting::mainCameraResolution)
        .Field("mainCameraTransparentResolution", &PipelineQualitySetting::mainCameraTransparentResolution)
        .Field("uiCameraResolution", &PipelineQualitySetting::uiCameraResolution)
        .Field("mainCameraDepthBit", &PipelineQualitySetting::mainCameraDepthBit)
        .Field("copyDepthBit", &PipelineQualitySetting::copyDepthBit)
        .Field("uiCameraDepthBit", &PipelineQualitySetting::uiCameraDepthBit)
        .Field("useHighQualityLevel", &PipelineQualitySetting::useHighQualityLevel);
}

} // namespace SrpEngine
