/*
 * Renders volumetric clouds as a feature of the main camera, registered for as long as the
 * component is enabled. AddPasses first chooses the quality entry, then writes the fields to the
 * cloud material, and then records the draws that use it. Clouds are computed in a small texture,
 * `_CloudTex`, and a second pass brings them into the picture, with a radial blur after it if the
 * entry asks for one. The quality level is the state that lasts between frames: it moves while
 * `framesLeft` counts down and then stays.
 */
#include "render/atmosphere/sky/VolumeCloudSetting.h"

#include "engine/graphics/scene/Camera.h"
#include "engine/platform/Time.h"
#include "render/atmosphere/shafts/SunRays.h"
#include "render/pipeline/targets/RenderTextures.h"

#include <algorithm>

namespace SRPWeatherSystem {

ENGINE_DESCRIBE(SrpVolumeCloudSetting) {}

void QualityConfig::Describe(TypeBuilder<QualityConfig>& type) {
    type.Field("downSample", &QualityConfig::downSample)
        .Field("enableRadial", &QualityConfig::enableRadial)
        .Field("radialCenter", &QualityConfig::radialCenter);
}

ENGINE_DESCRIBE(VolumeCloudSetting) {
    type.Field("vLight", &VolumeCloudSetting::vLight)
        .Field("vLightDir", &VolumeCloudSetting::vLightDir)
        .Field("_Step", &VolumeCloudSetting::step)
        .Field("topColor", &VolumeCloudSetting::topColor)
        .Field("botColor", &VolumeCloudSetting::botColor)
        .Field("cloudColorRemap", &VolumeCloudSetting::cloudColorRemap)
        .Field("cloudColorDensity", &VolumeCloudSetting::cloudColorDensity)
        .Field("weatherTex", &VolumeCloudSetting::weatherTex)
        .Field("weatherTexFlow", &VolumeCloudSetting::weatherTexFlow)
        .Field("shapeNoiseTex", &VolumeCloudSetting::shapeNoiseTex)
        .Field("shapeNoiseMove", &VolumeCloudSetting::shapeNoiseMove)
        .Field("shapeNoiseScale", &VolumeCloudSetting::shapeNoiseScale)
        .Field("baseShapeOffset", &VolumeCloudSetting::baseShapeOffset)
        .Field("heightWeight", &VolumeCloudSetting::heightWeight)
        .Field("softLayerCloud", &VolumeCloudSetting::softLayerCloud)
        .Field("detailNoiseTex", &VolumeCloudSetting::detailNoiseTex)
        .Field("detailNoiseMove", &VolumeCloudSetting::detailNoiseMove)
        .Field("detailNoiseScale", &VolumeCloudSetting::detailNoiseScale)
        .Field("cloudAbsIntensity", &VolumeCloudSetting::cloudAbsIntensity)
        .Field("_FilterDistance", &VolumeCloudSetting::filterDistance)
        .Field("_FilterIntensity", &VolumeCloudSetting::filterIntensity)
        .Field("detailWeights", &VolumeCloudSetting::detailWeights)
        .Field("densityMultiplier", &VolumeCloudSetting::densityMultiplier)
        .Field("passEvent", &VolumeCloudSetting::passEvent)
        .Field("qualityConfig", &VolumeCloudSetting::qualityConfig)
        .Field("qualityAD", &VolumeCloudSetting::qualityAD)
        .Field("cloudMaterial", &VolumeCloudSetting::cloudMaterial)
        .Field("forceQualityConfig", &VolumeCloudSetting::forceQualityConfig)
        .Field("drawBox", &VolumeCloudSetting::drawBox);
}

void VolumeCloudSetting::OnEnable() {
    // By level: 0 has Down_8 without radial blur, 1 has Down_8 with it, and 2 and 3 have the
    // defaults, Down_4 with blur. A list from the author is kept. GetQualityConfig needs at least
    // one entry, since `size() - 1` would wrap on an empty list.
    if (qualityConfig.empty()) qualityConfig = {{DownSample::Down_8, false}, {DownSample::Down_8}, {}, {}};
    // Each enabling starts again from level 2 and measures for another 60 calls, so a level found
    // earlier is forgotten.
    currentQuality = static_cast<int>(QualityConfigType::Quality_Good);
    framesLeft = 60;
    // The object is its own trigger: OnCheckTrigger turns it down without a `cloudMaterial`, which
    // SetValues uses without a check.
    SrpEngine::Features::Instance().AddFeature(*this, SrpEngine::CameraTagFlag::MainCamera, passEvent, {.featureTrigger = this});
}

// Changes the level by one step at most per call, and AddPasses calls it once each time. It
// therefore has to stay a single call there, or the measuring would end sooner.
const QualityConfig& VolumeCloudSetting::GetQualityConfig() {
    constexpr int best = static_cast<int>(QualityConfigType::Quality_Perfect);
    if (framesLeft > 0) {
        --framesLeft;
        // Unscaled time, so that slow motion in the game doesn't pass for a high frame rate.
        const float frameRate = 1 / Time::GetUnscaledDeltaTime();
        // The comparisons count as 0 or 1. With limits of 25 and 40, a frame of 0.05 seconds is 20
        // a second and takes level 2 to 1, one of 0.02 seconds is 50 and takes it to 3, and 30 a
        // second changes nothing. The clamp also keeps the level from going negative, which the
        // cast below relies on.
        currentQuality = std::clamp(currentQuality + (frameRate > qualityAD.y) - (frameRate < qualityAD.x), 0, best);
    }
    // With two entries, level 3 uses entry 1. The level itself stays 3, and GetCurrentQuality
    // reports that.
    return qualityConfig[std::min(static_cast<size_t>(currentQuality), qualityConfig.size() - 1)]; // authors may list fewer
}

void VolumeCloudSetting::AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) {
    static const PropertyName cloudTex("_CloudTex"), radialTex("_CloudRadialTex");
    const QualityConfig& quality = GetQualityConfig();
    // Comes before the draws, which all use this material.
    SetValues(*pipelineContext.camera, quality);
    Material* material = cloudMaterial.Get();
    passes.Name("VolumeCloud");
    const Engine::Target clouds =
        passes.Texture(cloudTex, DescribeReduced(quality.downSample, RenderTextureFormat::RG8), FilterMode::Bilinear);
    passes.Draw({.material = material, .pass = 0, .target = clouds});
    // Without the blur, the clouds go straight to the target that a draw without `.target` has,
    // and no full-size texture is needed.
    if (!quality.enableRadial) return passes.Draw({.material = material, .pass = 1});
    // The blur reads the finished picture, so that has to be in a texture of its own first. It has
    // full size, as it holds the whole picture and not just the clouds.
    const Engine::Target picture = passes.Texture(
        radialTex, SrpEngine::RenderTextures::GetHDRColorRtDescriptor(pipelineContext, SrpEngine::RtDimensionSize::Full, false),
        FilterMode::Bilinear);
    passes.Draw({.material = material, .pass = 1, .target = picture});
    passes.Draw({.material = material, .pass = 2, .source = picture});
}

// Writes every value on each call, so a field changed by a script shows with the next draw. The
// values go into `cloudMaterial` itself and not into a copy, so components that share one material
// overwrite each other's values.
void VolumeCloudSetting::SetValues(const Camera& camera, const QualityConfig& quality) const {
    static const PropertyName absorption("_CloudAbsIntensity"), boundsMin("_BoundsMin"), boundsMax("_BoundsMax"),
        detailTex("_DetailNoiseTex"), detailMove("_DetailNoiseMove"), detailScale("_DetailNoiseScale"), detailWeight("_DetailWeights"),
        shapeTex("_ShapeNoiseTex"), shapeMove("_ShapeNoiseMove"), shapeScale("_ShapeNoiseScale"), shapeOffset("_BaseShapeOffset"),
        coverTex("_WeatherTex"), coverFlow("_WeatherTexFlow"), top("_TopColor"), bottom("_BotColor"), remap("_CloudColorRemap"),
        colorDensity("_CloudColorDensity"), stepName("_Step"), density("_DensityMultiplier"), height("_HeightWeight"),
        soft("_SoftLayerCloud"), radial("_RadialCenter"), towardsLight("_VirtualLightDir"), distance("_FilterDistance"),
        intensity("_FilterIntensity");
    const auto extend = [](const Vector3& v) { return Vector4{v.x, v.y, v.z, 0}; };
    // At (0, 100, 0) with a scale of (200, 20, 200), the box goes from (-100, 90, -100) to (100,
    // 110, 100). The object's rotation isn't used, so the box stays in line with the world's axes.
    // A negative scale would put the minimum above the maximum.
    const Vector3 middle = transform->GetPosition(), half = transform->GetLocalScale() / 2;
    Material& material = *cloudMaterial;
    SunRays::SetView(material, camera);
    material.SetVector(boundsMin, extend(middle - half));
    material.SetVector(boundsMax, extend(middle + half));
    // A light's forward is the way its rays go, so it is negated to point back at the light.
    // `vLightDir` points there already.
    material.SetVector(towardsLight, extend(vLight ? -vLight->transform->GetForward() : vLightDir));
    material.SetVector(radial, quality.radialCenter);
    material.SetTexture(coverTex, weatherTex.Get());
    material.SetTexture(shapeTex, shapeNoiseTex.Get());
    material.SetTexture(detailTex, detailNoiseTex.Get());
    material.SetColor(top, topColor);
    material.SetColor(bottom, botColor);
    // The pairs refer to the fields without copying them. A new vector setting needs a name above
    // and an entry here, a new number one in the table below.
    const std::pair<PropertyName, const Vector4&> vectors[] = {{stepName, step},
                                                               {coverFlow, weatherTexFlow},
                                                               {shapeMove, shapeNoiseMove},
                                                               {shapeScale, shapeNoiseScale},
                                                               {detailMove, detailNoiseMove},
                                                               {detailScale, detailNoiseScale}};
    for (const auto& [name, value] : vectors) material.SetVector(name, value);
    const std::pair<PropertyName, float> numbers[] = {
        {absorption, cloudAbsIntensity}, {remap, cloudColorRemap},     {colorDensity, cloudColorDensity},
        {detailWeight, detailWeights},   {density, densityMultiplier}, {shapeOffset, baseShapeOffset},
        {height, heightWeight},          {soft, softLayerCloud},       {distance, filterDistance},
        {intensity, filterIntensity}};
    for (const auto& [name, value] : numbers) material.SetFloat(name, value);
}

} // namespace SRPWeatherSystem
