/*
 * Hands the sun, the fog scattering and the camera's depth to shaders as global values, and holds
 * a day profile's clock at an hour. QxSkySphere::Follow fetches the light manager and passes it to
 * its profile, which places the suns around the camera and then sets the scattering terms.
 * UpdateShaderVariables separately writes direction, position, colour and power of the one sun
 * that SunPerspective picks. Globals keep their last values whenever a sun, a light or a profile
 * is absent, since the methods then return before writing them.
 */
#include "render/builtin/BuiltinSky.h"

#include "engine/graphics/Shader.h"
#include "engine/graphics/scene/Camera.h"

namespace Client {

ENGINE_DESCRIBE(QxLightManager) { type.Field("FogDirectionalLightScatterIntensity", &QxLightManager::FogDirectionalLightScatterIntensity); }
ENGINE_DESCRIBE(QxAtmosphereProfile) { type.Field("MieG", &QxAtmosphereProfile::MieG); }
ENGINE_DESCRIBE(QxSkyProfile) { type.Field("AtmosphereProfile", &QxSkyProfile::AtmosphereProfile); }
ENGINE_DESCRIBE(QxSkySphere) { type.Field("SkyProfile", &QxSkySphere::SkyProfile); }
ENGINE_DESCRIBE(QxSphereCreator) {}
ENGINE_DESCRIBE(QxDayNightCycleManager) {
    type.Field("DayNightProfile", &QxDayNightCycleManager::DayNightProfile)
        .Field("Auto", &QxDayNightCycleManager::Auto)
        .Field("hour", &QxDayNightCycleManager::hour);
}
ENGINE_DESCRIBE(QxCameraDepth) {}

// Takes the first object in the type's list, so with several managers the others go unused here.
QxLightManager* QxLightManager::Instance() {
    static SrpEngine::Lack lack(&Debug::Log);
    const auto& all = StaticType().objects;
    lack.Check(all.empty(), "Object of type QxLightManager is required, please ensure it is active in the VendrelPrefab");
    return all.empty() ? nullptr : static_cast<QxLightManager*>(all.front());
}

// Remembers the first entry of `Suns` that isn't null: {null, A, B} gives A. The search runs again
// only while nothing is remembered, so reordering `Suns` later doesn't change the choice.
QxCelestialObject* QxLightManager::SunPerspective() {
    for (size_t i = 0; !sunPerspective && i < Suns.size(); ++i) sunPerspective = Suns[i];
    return sunPerspective.Get();
}

void QxLightManager::OnLateFrame() {
    static const PropertyName scatter("_VendrelFogDirectionalLightScatterIntensity");
    Shader::Globals().SetFloat(scatter, FogDirectionalLightScatterIntensity);
    lights.SetGlobalShaders();
}

void QxLightManager::UpdateShaderVariables(Camera& camera) {
    static const PropertyName up("_VendrelSunDirectionUp"), up2D("_VendrelSunDirectionUp2D"), down("_VendrelSunDirectionDown"),
        down2D("_VendrelSunDirectionDown2D"), direction("_VendrelSunPositionNormalized"), position("_VendrelSunPositionWorldSpace"),
        color("_VendrelSunColor"), power("_VendrelSunLightPower");
    ShaderProperties& globals = Shader::Globals();
    lights.UpdateShaderVariables(camera, globals);
    for (const Ref<QxCelestialObject>& one : Suns)
        if (one && one->shownLight) one->viewportPosition = camera.WorldToViewportPoint(one->shownLight->transform->GetPosition());

    const QxCelestialObject* sun = SunPerspective();
    if (!sun) return;
    const auto set = [&](PropertyName name, const Vector3& value) { globals.SetVector(name, {value.x, value.y, value.z, 0}); };
    // `flat` is `forward` turned a quarter about the x axis: a sun shining straight down, (0, -1,
    // 0), gives (0, 0, 1). The "up" values are negated because light travels along `forward`, away
    // from the sun.
    const Vector3 forward = sun->transform->GetForward(), flat{forward.x, forward.z, -forward.y}, place = sun->transform->GetPosition();
    set(up, -forward), set(up2D, -flat);
    set(down, forward), set(down2D, flat);
    set(direction, Maths::Normalize(place)), set(position, place);
    // The shown light has precedence over one on the sun's own object. With neither, the
    // directions above are already set, but colour and power stay as they were.
    const Light* light = sun->shownLight ? sun->shownLight.Get() : sun->GetComponent<Light>();
    if (!light) return;
    globals.SetVector(color, {light->color.r, light->color.g, light->color.b, light->intensity});
    globals.SetVector(power, {sun->lightPower, sun->lightMultiplier, light->shadowStrength, 1 - light->shadowStrength});
}

void QxSkyProfile::UpdateSkySphere(const Camera& camera, QxLightManager& lights) const {
    for (const Ref<QxCelestialObject>& sun : lights.Suns)
        if (sun) sun->PlaceAround(camera);
    if (AtmosphereProfile) SetGlobalSkyParameters(AtmosphereProfile->MieG, lights.SunPerspective());
}

// The sun only decides whether anything is written; none of its values are used. For a `mieG` of
// 0.62, `square` is 0.3844, so x is about 0.387 and y 1.3844.
void QxSkyProfile::SetGlobalSkyParameters(float mieG, const QxCelestialObject* sun) {
    static const PropertyName mie("_VendrelSkyMie");
    const float square = mieG * mieG;
    if (sun) Shader::Globals().SetVector(mie, {1.5f * (1 - square) / (square + 2), 1 + square, 2 - mieG, 0});
}

void QxSkySphere::Follow(Camera& camera) {
    // Without a profile the manager isn't even looked up, so its absence isn't logged needlessly.
    QxLightManager* lights = SkyProfile ? QxLightManager::Instance() : nullptr;
    if (lights) SkyProfile->UpdateSkySphere(camera, *lights);
}

void QxDayNightCycleManager::OnFrame() {
    if (!Auto || !DayNightProfile) return;
    // An hour of 12 becomes 43200 seconds. The time must be set before the profile updates from
    // it, and as this recurs each frame, a time set elsewhere lasts only until the next one while
    // `Auto` is on.
    SetTimeOfDay(hour * 60 * 60);
    DayNightProfile->UpdateFromProfile(true);
}

void QxCameraDepth::OnEnable() {
    camera = GetComponent<Camera>();
    if (!camera) return;
    buffer = New<CommandBuffer>();
    buffer->name = "QxCameraDepth";
    buffer->SetGlobalTexture("_QxDepthTexture", Target::Named(ShaderNames::Id("_CameraDepthTexture")));
    // By this point the solid things have been drawn, and the transparent ones that follow can
    // read the depth.
    camera->AddCommandBuffer(CameraEvent::BeforeTransparent, *buffer);
    Shader::Globals().SetFloat("_DepthType", 1);
}

void QxCameraDepth::OnBeforeRender() {
    if (camera) camera->depthTextureMode = DepthTextureMode::Depth;
}

void QxCameraDepth::OnDisable() {
    // Needs the same buffer that was added, so it is let go only afterwards. Both are checked
    // because OnEnable makes no buffer without a camera.
    if (camera && buffer) camera->RemoveCommandBuffer(CameraEvent::BeforeTransparent, *buffer);
    buffer = nullptr;
    Shader::Globals().SetFloat("_DepthType", 0);
    Shader::Globals().SetTexture("_QxDepthTexture", nullptr);
}

} // namespace Client
