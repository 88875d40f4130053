/*
 * Turns fog settings, the fog's colour and depths, and the state of the scene's sun into material
 * properties. The base profile reads both of its gradients through the sun, so
 * SrpSunObject::ofScene has to be set first. The full-screen profile runs the base step and then
 * adds the values for its shafts. The two Client types add nothing of their own.
 */
#include "render/atmosphere/fog/FogProfile.h"

#include "engine/graphics/pipeline/QualitySettings.h"
#include "render/atmosphere/day/SunObject.h"

#include <algorithm>

namespace Client {
ENGINE_DESCRIBE(QxFogProfile) {}
ENGINE_DESCRIBE(QxFullScreenFogProfile) {}
} // namespace Client

namespace SrpEngine::SrpFeatures {

ENGINE_DESCRIBE(SrpFogProfile) {
    type.Field("FogGradientColor", &SrpFogProfile::fogGradientColor)
        .Field("FogDensity", &SrpFogProfile::fogDensity)
        .Field("FogFactorMultiplier", &SrpFogProfile::fogFactorMultiplier)
        .Field("MaxFogFactor", &SrpFogProfile::maxFogFactor)
        .Field("FogDensityGradient", &SrpFogProfile::fogDensityGradient)
        .Field("FogLightAbsorption", &SrpFogProfile::fogLightAbsorption)
        .Field("FogCloudShadowStrength", &SrpFogProfile::fogCloudShadowStrength);
}

// Lists only what this type adds; the inherited fields are described under SrpFogProfile.
ENGINE_DESCRIBE(SrpFullScreenFogProfile) {
    type.Field("FogHeight", &SrpFullScreenFogProfile::fogHeight)
        .Field("SunShaftSampleCount", &SrpFullScreenFogProfile::sunShaftSampleCount)
        .Field("SunShaftSpread", &SrpFullScreenFogProfile::sunShaftSpread)
        .Field("SunShaftBrightness", &SrpFullScreenFogProfile::sunShaftBrightness)
        .Field("SunShaftStepMultiplier", &SrpFullScreenFogProfile::sunShaftStepMultiplier)
        .Field("SunShaftDecay", &SrpFullScreenFogProfile::sunShaftDecay)
        .Field("SunShaftDither", &SrpFullScreenFogProfile::sunShaftDither)
        .Field("SunShaftTintColor", &SrpFullScreenFogProfile::sunShaftTintColor);
}

void SrpFogProfile::UpdateMaterialProperties(Material& material, const Color& fogColor, float fogStartDepth, float fogEndDepth) {
    static const PropertyName color("_VendrelFogColor"), startDepth("_VendrelFogStartDepth"), endDepth("_VendrelFogEndDepth"),
        linearFactor("_VendrelFogLinearFogFactor"), factorMax("_VendrelFogFactorMax"), factorMultiplier("_VendrelFogFactorMultiplier"),
        lightAbsorption("_VendrelFogLightAbsorption"), density("_VendrelFogDensity"), scatter("_VendrelFogDensityScatter"),
        cloudShadow("_VendrelFogCloudShadowStrength");
    const SrpSunObject* ofScene = SrpSunObject::ofScene.Get();
    // Without a sun the gradients can't be read, so the method leaves early, and the material and
    // scatterReduction keep their last values.
    if (sun.Check(!ofScene, "sun == null")) return;
    const float now = fogDensity * ofScene->GetGradientColor(fogDensityGradient).a;
    // An empty or reversed span gets a length of 5000: depths of 0 and 0, for example, become 0
    // and 5000.
    if (fogStartDepth >= fogEndDepth) fogEndDepth = fogStartDepth + 5000;
    const float range = fogEndDepth - fogStartDepth;
    // Denser fog lowers this: density 0 gives 1, density 1 gives 0.75, and from 3.4 on it stays at
    // 0.15. It is kept in a member so that GetFogScatterReduction can return it later.
    scatterReduction = std::clamp(1 - now * 0.25f, 0.15f, 1.0f);
    material.SetColor(color, Maths::Scale(fogColor, ofScene->GetGradientColor(fogGradientColor)));
    material.SetFloat(startDepth, fogStartDepth);
    material.SetFloat(endDepth, fogEndDepth);
    // The quotient is 1 for a range of 0.0001 or more, which leaves a tenth of the density: 0.05
    // for 0.5.
    material.SetFloat(linearFactor, range / std::max(range, 0.0001f) * 0.1f * now);
    material.SetFloat(factorMax, maxFogFactor);
    material.SetFloat(factorMultiplier, fogFactorMultiplier);
    material.SetFloat(lightAbsorption, fogLightAbsorption);
    material.SetFloat(density, now);
    material.SetFloat(scatter, scatterReduction);
    material.SetFloat(cloudShadow, fogCloudShadowStrength);
}

void SrpFullScreenFogProfile::UpdateMaterialProperties(Material& material, const Color& fogColor, float fogStartDepth, float fogEndDepth) {
    static const PropertyName first("_VendrelFogSunShaftsParam1"), second("_VendrelFogSunShaftsParam2"),
        tint("_VendrelFogSunShaftsTintColor");
    // The base call returns early without a sun, but the shaft values below are written all the
    // same.
    SrpFogProfile::UpdateMaterialProperties(material, fogColor, fogStartDepth, fogEndDepth);
    // A negative count is taken as 0, and the share is then 0 too, which avoids a division by
    // zero. Ten samples at a spread of 0.65 give a share of 0.1 and 0.065 of spread for each.
    const float count = static_cast<float>(std::max(sunShaftSampleCount, 0)), share = count > 0 ? 1 / count : 0;
    // Linear colour space takes about a third: 0.075 becomes 0.02475.
    const float brightness = sunShaftBrightness * (QualitySettings::activeColorSpace == ColorSpace::Linear ? 0.33f : 1);
    material.SetVector(first, {sunShaftSpread * share, count, brightness, share});
    material.SetVector(second, {sunShaftStepMultiplier, sunShaftDecay, sunShaftDither, 0});
    material.SetColor(tint, SrpCelestialObject::Weigh(sunShaftTintColor));
}

} // namespace SrpEngine::SrpFeatures
