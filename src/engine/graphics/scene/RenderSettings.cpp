#include "engine/graphics/scene/RenderSettings.h"

#include "engine/graphics/Cubemap.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/scene/Light.h"
#include "engine/scene/SceneManager.h"

namespace Engine {

void LightmapData::Describe(TypeBuilder<LightmapData>& type) { type.Field("lightmapColor", &LightmapData::lightmapColor); }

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
    LightProbe light = ambientMode == Trilight ? LightProbe::TriLight(ambientSkyColor, ambientEquatorColor, ambientGroundColor)
                       : ambientMode == Flat   ? LightProbe::TriLight(ambientSkyColor, ambientSkyColor, ambientSkyColor)
                                               : ambientProbe;
    for (Vector3& coefficient : light.coefficients) coefficient = coefficient * ambientIntensity;
    return light;
}

RenderSettings& RenderSettings::Active() {
    Ref<Object>& settings = SceneManager::ActiveSettings();
    if (!Cast<RenderSettings>(settings)) settings = New<RenderSettings>();
    return static_cast<RenderSettings&>(*settings);
}

} // namespace Engine
