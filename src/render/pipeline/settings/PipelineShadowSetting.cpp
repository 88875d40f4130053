/*
 * Describes the settings for shadows of the sun, brings the ends of the cascades in order and
 * turns the chosen option into a number of cascades. Update changes the stored ends in place, so
 * it must run after an edit and before they are read.
 */
#include "render/pipeline/settings/PipelineShadowSetting.h"

#include "engine/graphics/Shader.h"

namespace SrpEngine {

void PipelineShadowSetting::Describe(TypeBuilder<PipelineShadowSetting>& type) {
    type.Field("isSupportShadow", &PipelineShadowSetting::isSupportShadow)
        .Field("isSupportSoftShadow", &PipelineShadowSetting::isSupportSoftShadow)
        .Field("renderingLayerMask", &PipelineShadowSetting::renderingLayerMask)
        .Field("shadowDepthBias", &PipelineShadowSetting::shadowDepthBias)
        .Field("shadowNormalBias", &PipelineShadowSetting::shadowNormalBias)
        .Field("shadowDistance", &PipelineShadowSetting::shadowDistance)
        .Field("shadowCascades", &PipelineShadowSetting::shadowCascades)
        .Field("csSplit1", &PipelineShadowSetting::csSplit1)
        .Field("csSplit2", &PipelineShadowSetting::csSplit2)
        .Field("csSplit3", &PipelineShadowSetting::csSplit3)
        .Field("shadowResolution", &PipelineShadowSetting::shadowResolution)
        .Field("useScreenShadow", &PipelineShadowSetting::useScreenShadow)
        .Field("useScreenSoftShadow", &PipelineShadowSetting::useScreenSoftShadow)
        .Field("screenShadowShader", &PipelineShadowSetting::screenShadowShader)
        .Field("screenShadowIntensity", &PipelineShadowSetting::screenShadowIntensity)
        .Field("screenShadowColor", &PipelineShadowSetting::screenShadowColor);
}

// The lower bound wins if the two cross.
static float Clamp(float value, float lowest, float highest) { return value < lowest ? lowest : value > highest ? highest : value; }

// Works from the nearest end to the farthest, since each lower bound uses the end just corrected.
// With ends 12, 10 and 23.35, the first drops to 10 - 0.1 = 9.9, and the others stay.
void PipelineShadowSetting::Update() {
    constexpr float first = 0.01f, gap = 0.1f, last = 50;
    switch (shadowCascades) {
    case ShadowCascadesOption::FourCascades:
        // The upper bound is the second end as it was before this call. The lower bound wins in
        // Clamp, so the later ends still move up behind this one.
        csSplit1 = Clamp(csSplit1, first, csSplit2 - gap);
        csSplit2 = Clamp(csSplit2, csSplit1 + gap, csSplit3 - gap);
        csSplit3 = Clamp(csSplit3, csSplit2 + gap, last);
        break;
    case ShadowCascadesOption::TwoCascades:
        csSplit1 = Clamp(csSplit1, first, last);
        // The unused ends are overwritten, not kept. Going back to four cascades from here gives
        // 0.01, 0.11 and 0.21 until new ends are set.
        csSplit2 = csSplit3 = 0;
        break;
    case ShadowCascadesOption::NoCascades:
        csSplit1 = 1;
        csSplit2 = csSplit3 = 0;
        break;
    }
}

// The option's own values are 0, 1 and 2, so they cannot serve as the count.
int PipelineShadowSetting::GetCascadesCount() const {
    switch (shadowCascades) {
    case ShadowCascadesOption::TwoCascades: return 2;
    case ShadowCascadesOption::FourCascades: return 4;
    // Covers NoCascades, where one cascade spans everything, and values outside the enum.
    default: return 1;
    }
}

} // namespace SrpEngine
