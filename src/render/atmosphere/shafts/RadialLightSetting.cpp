/*
 * Draws a sun and its shafts as a feature of the main camera, registered while the component is
 * enabled. Both GetAttributeFlag and AddPasses ask IsSunInView, so depth is requested under the
 * same condition as the drawing. AddPasses fills one material with the shared SunRays values and
 * its own, draws a reduced layer, has SunShafts work on it, and ends with the draw for the
 * picture. OnCheckTrigger tests the material and the light, which these methods dereference
 * without a check.
 */
#include "render/atmosphere/shafts/RadialLightSetting.h"

#include "engine/graphics/Shader.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/platform/Time.h"
#include "render/atmosphere/shafts/SunShafts.h"

namespace SRPWeatherSystem {

ENGINE_DESCRIBE(SrpRadialLightSetting) {}

ENGINE_DESCRIBE(RadialLightSetting) {
    // SunRays has no description of its own, so its fields are added to those of this type.
    SunRays::Describe(type);
    type.Field("enableDayNight", &RadialLightSetting::enableDayNight)
        .Field("sun", &RadialLightSetting::sun)
        .Field("sunColor", &RadialLightSetting::sunColor)
        .Field("sunScale", &RadialLightSetting::sunScale)
        .Field("sunRadialColor", &RadialLightSetting::sunRadialColor)
        .Field("sunColorIntensity", &RadialLightSetting::sunColorIntensity)
        .Field("mainLightIntensity", &RadialLightSetting::mainLightIntensity)
        .Field("radialDownSample", &RadialLightSetting::radialDownSample)
        .Field("radialCount", &RadialLightSetting::radialCount)
        .Field("fogTex", &RadialLightSetting::fogTex)
        .Field("blitMaterial", &RadialLightSetting::blitMaterial)
        .Field("passEvent", &RadialLightSetting::passEvent);
}

// These members belong to the SunRays base, so they can't stand in an initializer list and are
// assigned over its defaults.
RadialLightSetting::RadialLightSetting() { sunDirDistance = 1000000, sunRange = 500000, sunShaftBlurRadius = 5; }

void RadialLightSetting::OnEnable() {
    // The clock for the shader starts again from 0 at each enabling.
    time = 0;
    SrpEngine::Features::Instance().AddFeature(*this, SrpEngine::CameraTagFlag::MainCamera, passEvent, {.featureTrigger = this});
}

// Called before anything is drawn. So there is depth from the first frame in which the sun shines into the picture.
AttributeFlag RadialLightSetting::GetAttributeFlag(PipelineContext& pipelineContext) {
    return IsSunInView(*pipelineContext.camera) ? AttributeFlag::DepthMap | AttributeFlag::SingleInPassEvent : AttributeFlag::None;
}

// True if a square round the sun, as large as its light reaches, touches the picture.
bool RadialLightSetting::IsSunInView(const Camera& camera) const {
    // The diagonal is normalised and then stretched by 1.42, about the square root of 2, so the
    // square reaches roughly sunRange to each side: 500000 gives a diagonal of 710000 and about
    // 502000 along each axis.
    const Vector3 place = FindSun(*sun),
                  toCorner = (camera.transform->GetRight() + camera.transform->GetUp()).Normalized() * (sunRange * 1.42f);
    const Vector3 low = camera.WorldToViewportPoint(place - toCorner), high = camera.WorldToViewportPoint(place + toCorner);
    // The picture spans 0 to 1 on both axes. A square from x 0.9 to 1.3 still touches it, one that
    // starts at 1.1 doesn't. One depth test is enough to reject a sun behind the camera, as both
    // corners lie in a plane parallel to the view.
    return low.z > 0 && low.x <= 1 && low.y <= 1 && high.x >= 0 && high.y >= 0;
}

void RadialLightSetting::AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) {
    static const PropertyName dayNight("DAYNIGHT_ON"), clock("_WeatherSystemTime"), noise("_RayNoise"), radialColor("_SunRadialColor"),
        colorIntensity("_SunColorIntensity"), scale("_SunScale"), sunColorName("_DayNightSunColor"), weatherTex("_WeatherTex");
    // Leaving before the clock is advanced makes it stand still while the sun is out of view.
    if (!IsSunInView(*pipelineContext.camera)) return;
    time += Time::GetDeltaTime();
    Material& material = *blitMaterial;
    SetValues(material, *pipelineContext.camera, *sun, mainLightIntensity);
    material.SetKeyword(dayNight, enableDayNight);
    material.SetFloat(clock, time);
    material.SetTexture(noise, fogTex.Get());
    material.SetColor(radialColor, sunRadialColor * mainLightIntensity);
    material.SetFloat(colorIntensity, sunColorIntensity);
    material.SetFloat(scale, sunScale);
    // With day and night on, the global colour is copied into the material under the same name, so
    // a sunColor written there earlier doesn't remain.
    material.SetColor(sunColorName, enableDayNight ? Shader::Globals().GetColor(sunColorName) : sunColor);

    passes.Name("Radial Light");
    const Engine::Target layer =
        passes.Texture(weatherTex, DescribeReduced(sunLightDownSample, RenderTextureFormat::RG8), FilterMode::Bilinear);
    passes.Draw({.material = &material, .pass = 2, .source = Engine::Target::None(), .target = layer});
    // Turns the blur radius into a fraction of 720 and then shrinks it with the reduction: a
    // radius of 5 is about 0.0069 before the second division.
    const float radius = sunShaftBlurRadius / 720 / static_cast<float>(radialDownSample);
    SunShafts{material, layer, radialDownSample, radius, radialCount}.AddPasses(passes);
    passes.Draw({.material = &material, .pass = 0});
}

} // namespace SRPWeatherSystem
