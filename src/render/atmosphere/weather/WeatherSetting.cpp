/*
 * Ties a WeatherSystem to the main camera's rendering. When the camera begins, `Begin` moves the
 * weather on and lends its light, fog and rain to the scene; `AddPasses` then draws the sky layer,
 * the shafts and the final picture; when the camera ends, `End` takes the loans back. The static
 * `shown` marks the one setting that owns the current picture, and the others stand aside while it
 * is set. `Prepare` has to succeed first, otherwise `system` stays null and the trigger holds the
 * feature back.
 */
#include "render/atmosphere/weather/WeatherSetting.h"

#include "engine/graphics/Shader.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/platform/Time.h"
#include "render/atmosphere/shafts/SunShafts.h"

#include <cmath>

namespace SRPWeatherSystem {

ENGINE_DESCRIBE(SrpWeatherSetting) {}

ENGINE_DESCRIBE(WeatherSetting) {
    type.Field("sun", &WeatherSetting::sun)
        .Field("blitMaterial", &WeatherSetting::blitMaterial)
        .Field("weatherConfig", &WeatherSetting::weatherConfig)
        .Field("rainMeshRenderer", &WeatherSetting::rainMeshRenderer)
        .Field("weatherSpecialAreaAgents", &WeatherSetting::weatherSpecialAreaAgents);
}

// The feature is added even if `Prepare` gave up. `OnCheckTrigger` then refuses, because `system`
// is null.
void WeatherSetting::OnEnable() {
    Prepare();
    SrpEngine::Features::Instance().AddFeature(*this, SrpEngine::CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques,
                                               {.featureTrigger = this});
}

void WeatherSetting::OnDisable() {
    SrpEngine::Features::Instance().RemoveFeature(*this);
    // When this is disabled in the middle of a picture, `End` still returns the sun and hides the
    // rain. It also clears `shown`, which would otherwise keep every other setting out.
    End();
    system = nullptr;
}

void WeatherSetting::Prepare() {
    if (!weatherConfig) return Debug::LogError("请放入天气配置", this);
    if (!rainMeshRenderer) return Debug::LogError("请放入雨的棱锥体 RainMesh", this);
    // The mesh stays hidden until `ShowRain` turns it on for a picture. That method sets just the
    // position, so rotation and scale are put right once here.
    rainMeshRenderer->forceRenderingOff = true;
    rainMeshRenderer->transform->SetRotation({});
    rainMeshRenderer->transform->SetLocalScale(Vector3::one);
    // Built aside and moved in after it has succeeded, so that `system` is never a half-prepared
    // one.
    auto made = std::make_unique<WeatherSystem>();
    if (!made->InitWeatherCycle(weatherConfig, 0)) return;
    system = std::move(made);
    ReadHour();
    // Empty entries in the list are skipped. An area whose ID is already there is ignored by the
    // system.
    for (const Ref<WeatherSpecialAreaAgent>& agent : weatherSpecialAreaAgents)
        if (agent) system->AddWeatherSpecialArea(*agent);
}

bool WeatherSetting::OnCheckTrigger(PipelineContext&) {
    // `Begin` and `AddPasses` use all of these without testing them, so each has to be asked for
    // here. The conditions stop at the first failure: while the material is missing, nothing is
    // said about the sun.
    return !noMaterial.Check(!blitMaterial, "请放入SunShaft材质") && !noSun.Check(!sun, "请放入太阳") && system && weatherConfig &&
           rainMeshRenderer;
}

void WeatherSetting::Execute(ProcessStep step, PipelineContext& pipelineContext) {
    if (step == ProcessStep::CameraRenderBegin) Begin(pipelineContext);
    if (step == ProcessStep::CamerRenderEnd) End();
}

// Runs before the camera looks for lights and things.
void WeatherSetting::Begin(PipelineContext& pipelineContext) {
    static const PropertyName fog("FogColor"), sunColor("_DayNightSunColor");
    // Another setting already has this picture.
    if (shown && shown != this) return;
    const Camera& camera = *pipelineContext.camera;
    // A config whose own curve has nights darkens by itself. The clear colour has an alpha of 0,
    // so the next line hands white to the system, and `DimSun` takes the weather's intensity
    // without a limit.
    if (weatherConfig->HasNights()) hour = Color::clear; // or they would be dark twice
    system->hour = hour.a > 0 ? hour : Color::white;
    // With `autoTime` off the step is 0: the clocks stop, but the look is still worked out, so
    // edits to the config show.
    system->Update(camera.transform->GetPosition(), weatherConfig->autoTime ? Time::GetDeltaTime() * weatherConfig->updateSpeed : 0);
    shown = this;
    // The curve counts in half turns: 0.25 becomes 45 degrees, and 1.25 does too, since `fmod`
    // drops whole half turns.
    if (weatherConfig->mainLightAngleMove)
        sun->transform->SetRotation(Quaternion::Euler(std::fmod(system->mainLightAngle, 1.0f) * 180, weatherConfig->mainLightAngleY, 0));
    // Has to come before the sun colour is set below, which is multiplied by the `shownIntensity`
    // worked out here.
    DimSun();
    if (!RenderSettings::Active().ownFogColor) pipelineContext.cameraValues.SetColor(fog, system->fogColor);
    pipelineContext.cameraValues.SetColor(sunColor, system->sunColor * shownIntensity);
    ShowRain(camera);
}

// Undoes `Begin`, but keeps what others have set since.
void WeatherSetting::End() {
    if (shown != this) return;
    shown = nullptr;
    // The exact comparison is meant: if the sun no longer has the very value that `DimSun` wrote,
    // someone else has set it, and theirs stays.
    if (sun && sun->intensity == shownIntensity) sun->intensity = oldIntensity;
    // Kept for the next `Begin`, which needs an hour before the camera has drawn.
    ReadHour();
    if (rainMeshRenderer) rainMeshRenderer->forceRenderingOff = true;
}

// No weather makes an hour brighter than it is.
void WeatherSetting::DimSun() {
    oldIntensity = sun->intensity;
    // With an hour known, a sun of 0.6 under a weather of 1 stays at 0.6, and under a weather of
    // 0.3 falls to 0.3. With a clear hour the weather's value is taken as it is, even if it is
    // brighter.
    shownIntensity = hour.a > 0 ? std::min(oldIntensity, system->mainLightIntensity) : system->mainLightIntensity;
    sun->intensity = shownIntensity;
}

// When the camera has drawn: before, there is none if a new hour takes over.
void WeatherSetting::ReadHour() { hour = Shader::Globals().GetColor("_DayNightColor"); }

void WeatherSetting::AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) {
    static const PropertyName weatherTex("_WeatherTex");
    if (shown != this) return;
    // The second call also records the new brightness as `oldIntensity`, so `End` returns that one
    // and not the value from before.
    if (sun->intensity != shownIntensity) DimSun(); // the time of day has brightened it again since `Begin`
    SetSkyValues(*pipelineContext.camera);
    passes.Name("WeatherSystem");
    // The sky goes into a texture of its own because the shafts read it as their source before the
    // last pass makes the picture.
    const Engine::Target layer =
        passes.Texture(weatherTex, DescribeReduced(DownSample::Down_0, RenderTextureFormat::ARGB32), FilterMode::Bilinear);
    passes.Draw({.material = blitMaterial.Get(), .pass = 2, .source = Engine::Target::None(), .target = layer});
    if (system->enableSunShaft) {
        const DownSample size = weatherConfig->sunLightDownSample;
        // The description is made just to learn the width at the reduced size. Dividing the radius
        // by it turns the blur into a share of the width.
        const auto width = static_cast<float>(DescribeReduced(size, RenderTextureFormat::R8).width);
        SunShafts{*blitMaterial, layer, size, weatherConfig->sunShaftBlurRadius / static_cast<float>(size) / width, 2}.AddPasses(passes);
    }
    passes.Draw({.material = blitMaterial.Get(), .pass = 0});
}

// Copies the blended look and the config's fixed values into the material, so it has to run after
// `Begin` has updated the system and before the passes are drawn.
void WeatherSetting::SetSkyValues(const Camera& camera) const {
    static const PropertyName time("_WeatherSystemTime"), skyColor("_SkyColor"), cloudColor("_CloudColor"),
        cloudBottomColor("_CloudBottomColor"), cloudFlow("_CloudFlow"), cloudWay("_CloudWay"), cloudShape("_CloudShapParams"),
        cloudScale("_CloudUVScale"), thickness("_CloudThicknessParams"), cloudTex("_CloudTex"), noise("_CloudNoise"),
        normal1("_CloudNormal1"), normal2("_CloudNormal2"), starIntensity("_StarIntensity"), starScale("_StarScale"), starTex("_StarTex"),
        stormIntensity("_StormIntensity"), stormColor("_StormColor"), stormPlaces("_StormPosArray"),
        stormBrightness("_StormBrightnessArray");
    static const PropertyName shaft("ENABLE_SUN_SHAFT"), night("ENABLE_NIGHT"), rain("ENABLE_RAIN"), storm("ENABLE_RAIN_STORM"),
        snow("ENABLE_SNOW");
    const WeatherConfig& config = *weatherConfig;
    // Set globally and not on the material, so other shaders can read the weather's clock as well.
    Shader::Globals().SetFloat(time, system->weatherSystemTime);
    Material& material = *blitMaterial;
    material.SetKeyword(shaft, system->enableSunShaft);
    material.SetKeyword(night, system->enableNight);
    material.SetKeyword(rain, system->enableRain);
    material.SetKeyword(storm, system->enableRainStorm);
    material.SetKeyword(snow, system->enableSnow);
    material.SetColor(skyColor, system->skyColor);
    material.SetColor(cloudColor, system->cloudColor);
    material.SetColor(cloudBottomColor, system->cloudBottomColor);
    material.SetVector(cloudFlow, config.cloudFlow * system->cloudSpeed); // for materials that authors have written
    // The way is summed up step by step in `WeatherSystem::Update`. A change of speed therefore
    // alters the pace of the clouds without making them jump, as speed times total time would.
    material.SetVector(cloudWay, system->cloudWay);
    material.SetVector(cloudShape, config.cloudShapParams);
    material.SetVector(cloudScale, config.cloudUVScale);
    const Vector4& authored = config.cloudThicknessParams;
    // The third component comes from the weather and replaces the config's: (2, 2, 1.19, 0.41)
    // with a thickness of 0.5 becomes (2, 2, 0.5, 0.41).
    material.SetVector(thickness, {authored.x, authored.y, system->cloudThickness, authored.w});
    material.SetTexture(cloudTex, config.cloudShap.Get());
    material.SetTexture(noise, config.cloudNoise.Get());
    material.SetTexture(normal1, config.cloudNormal1.Get());
    material.SetTexture(normal2, config.cloudNormal2.Get());
    material.SetFloat(starIntensity, system->starIntensity);
    material.SetVector(starScale, config.starScale);
    material.SetTexture(starTex, config.starTex.Get());
    config.SetValues(material, camera, *sun, shownIntensity);
    // The storm keyword is already off in this case, so the arrays need not be gathered.
    if (!system->enableRainStorm) return;
    material.SetFloat(stormIntensity, system->stormIntensity);
    material.SetColor(stormColor, system->stormColor);
    material.SetVectorArray(stormPlaces, system->GetRainStorm().GetStormPosArrary());
    material.SetFloatArray(stormBrightness, system->GetRainStorm().GetStormBrightnessArrary());
}

void WeatherSetting::ShowRain(const Camera& camera) const {
    static const PropertyName color("_RainColor"), speed("_RainSpeed"), intensity("_RainTntensity"), scale("_RainTexScale"),
        depth("_RainDepth"), time("_RainTime"), texture("_RainTex"), hasMask("ENABLE_RAIN_HEIGHTMASK"), low("_RainHeightMaskMin"),
        high("_RainHeightMaskMax"), heights("_TerrainHeightTex");
    // Returning here leaves the mesh hidden, as `Prepare` or the last `End` left it.
    if (!system->enableRain) return;
    rainMeshRenderer->forceRenderingOff = false;
    // The mesh surrounds the eye, so it is moved along for every picture.
    rainMeshRenderer->transform->SetPosition(camera.transform->GetPosition());
    Material* material = rainMeshRenderer->GetSharedMaterial();
    if (!material) return;
    material->SetColor(color, system->rainColor);
    material->SetVector(speed, system->rainSpeed);
    material->SetVector(intensity, system->rainIntensity);
    material->SetVector(scale, system->rainTexScale);
    material->SetVector(depth, system->rainDepth);
    material->SetVector(time, system->rainTime);
    material->SetTexture(texture, weatherConfig->rainTex.Get());
    const WeatherHeightMask* mask = weatherConfig->heightMask.Get();
    // Set in both cases: the material is shared and would otherwise keep the keyword after the
    // mask has been taken away.
    material->SetKeyword(hasMask, mask);
    if (!mask) return;
    SunRays::SetView(*material, camera);
    const Vector3 least = mask->GetMin(), most = mask->GetMax();
    // The corners of the mask's box in the world; the fourth component is unused.
    material->SetVector(low, {least.x, least.y, least.z, 0});
    material->SetVector(high, {most.x, most.y, most.z, 0});
    material->SetTexture(heights, mask->terrainHeightMap.Get());
}

} // namespace SRPWeatherSystem
