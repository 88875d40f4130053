/*
 * Registers the fields of a scene's settings and light maps, works out the ambient light, and
 * hands fog and reflection values to the shaders through the device's globals. Active() finds the
 * active scene's settings, while BakedFor() prefers those of the object's own scene. The globals
 * hold copies, so a changed field reaches the shaders only when SetShaderValues() runs again.
 */
#include "engine/graphics/scene/RenderSettings.h"

#include "engine/graphics/Cubemap.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/scene/Light.h"
#include "engine/scene/LoadedScene.h"
#include "engine/scene/SceneManager.h"

namespace Engine {

void LightmapData::Describe(TypeBuilder<LightmapData>& type) {
    type.Field("lightmapColor", &LightmapData::lightmapColor).Field("hours", &LightmapData::hours);
}

ENGINE_DESCRIBE(RenderSettings) {
    type.Field("skybox", &RenderSettings::skybox)
        .Field("sun", &RenderSettings::sun)
        .Field("fog", &RenderSettings::fog)
        .Field("fogColor", &RenderSettings::fogColor)
        .Field("fogStartDistance", &RenderSettings::fogStartDistance)
        .Field("fogEndDistance", &RenderSettings::fogEndDistance)
        .Field("fogMode", &RenderSettings::fogMode)
        .Field("ambientMode", &RenderSettings::ambientMode)
        .Field("ambientIntensity", &RenderSettings::ambientIntensity)
        .Field("ambientSkyColor", &RenderSettings::ambientSkyColor)
        .Field("ambientEquatorColor", &RenderSettings::ambientEquatorColor)
        .Field("ambientGroundColor", &RenderSettings::ambientGroundColor)
        .Field("ambientProbe", &RenderSettings::ambientProbe)
        .Field("defaultReflectionMode", &RenderSettings::defaultReflectionMode)
        .Field("customReflection", &RenderSettings::customReflection)
        .Field("reflectionIntensity", &RenderSettings::reflectionIntensity)
        .Field("subtractiveShadowColor", &RenderSettings::subtractiveShadowColor)
        .Field("lightmaps", &RenderSettings::lightmaps)
        .Field("lightProbes", &RenderSettings::lightProbes)
        .Field("navMesh", &RenderSettings::navMesh);
}

LightProbe RenderSettings::GetAmbientLight() const {
    using enum Rendering::AmbientMode;
    // Flat passes the sky colour three times, which makes light that is the same from above, from
    // the side and from below. Modes other than these two take the stored probe.
    LightProbe light = ambientMode == Trilight ? LightProbe::TriLight(ambientSkyColor, ambientEquatorColor, ambientGroundColor)
                       : ambientMode == Flat   ? LightProbe::TriLight(ambientSkyColor, ambientSkyColor, ambientSkyColor)
                                               : ambientProbe;
    // Light is linear in its coefficients, so one factor on all of them brightens every direction
    // alike. This changes a copy; the stored probe keeps its values.
    for (Vector3& coefficient : light.coefficients) coefficient = coefficient * ambientIntensity;
    return light;
}

void RenderSettings::SetShaderValues() const {
    const auto set = [](const char* name, const Vector4& value) { Device::globals.SetNumbers(ShaderNames::Id(name), {&value.x, 4}); };
    set("FogColor", {fogColor.r, fogColor.g, fogColor.b, fogColor.a});
    set("FogParams", {fogStartDistance, fogEndDistance, fog ? 1.0f : 0.0f, 0});
    const bool isCustom = defaultReflectionMode == Rendering::DefaultReflectionMode::Custom;
    // Custom mode with no cubemap set ends up like the mode Skybox: a null texture and an
    // intensity of 0.
    Cubemap* reflection = isCustom ? customReflection.Get() : nullptr;
    for (const char* name : {"SpecCube0_HDR", "SpecCube1_HDR"}) set(name, {reflection ? reflectionIntensity : 0, 1, 0, 0});
    for (const char* name : {"SpecCube0", "SpecCube1"}) Device::globals.SetTexture(ShaderNames::Id(name), reflection);
    // The coefficient already contains the ambient intensity, so both intensities count: 0.5 and
    // 0.5 leave a quarter.
    const Vector3 around = GetAmbientLight().coefficients[0] * reflectionIntensity; // what smooth things mirror where there is no picture
    const Color even = {around.x, around.y, around.z, reflectionIntensity};
    const Color shown = QualitySettings::activeColorSpace == ColorSpace::Linear ? even : even.ToGamma();
    set("_GlossyEnvironmentColor", {shown.r, shown.g, shown.b, shown.a});
}

RenderSettings& RenderSettings::Active() {
    // This refers to the scene manager's own slot, so settings made on the next line stay there
    // for later calls.
    Ref<Object>& settings = SceneManager::ActiveSettings();
    // Whatever is no RenderSettings gets replaced here, which is what makes the unchecked cast
    // below valid.
    if (!Cast<RenderSettings>(settings)) settings = New<RenderSettings>();
    return static_cast<RenderSettings&>(*settings);
}

RenderSettings& RenderSettings::BakedFor(const SceneObject& object) {
    const LoadedScene* scene = LoadedScene::Find(object.GetScene());
    auto* own = scene ? Cast<RenderSettings>(scene->settings.Get()) : nullptr;
    // An object whose scene isn't found among the loaded ones ends at the active settings, too.
    return own && !own->lightmaps.empty() ? *own : Active();
}

} // namespace Engine
