/*
 * Keeps the sun's sphere round the main camera and, if told to, holds the clock at a fixed hour.
 * In each late frame the clock is set first, since it may turn the sun, and only then is the
 * sphere placed along the new direction.
 */
#include "render/atmosphere/day/SunObject.h"

#include "engine/graphics/Material.h"
#include "engine/graphics/scene/Camera.h"
#include "render/atmosphere/day/DayNightCycleProfile.h"
#include "render/atmosphere/day/SkySphere.h"

namespace Client {
ENGINE_DESCRIBE(QxCelestialObject) {}
ENGINE_DESCRIBE(QxSunObject) {}
} // namespace Client

namespace SrpEngine::SrpFeatures {

ENGINE_DESCRIBE(SrpCelestialObject) {
    type.Field("ShaftMultiplier", &SrpCelestialObject::shaftMultiplier)
        .Field("HorizonMultiplier", &SrpCelestialObject::horizonMultiplier)
        .Field("IsSun", &SrpCelestialObject::isSun)
        .Field("LightPower", &SrpCelestialObject::lightPower)
        .Field("LightMultiplier", &SrpCelestialObject::lightMultiplier);
}

ENGINE_DESCRIBE(SrpSunObject) {
    type.Field("RotateYDegrees", &SrpSunObject::rotateYDegrees)
        .Field("material", &SrpSunObject::material)
        .Field("dayNightProfile", &SrpSunObject::dayNightProfile)
        .Field("Auto", &SrpSunObject::isAuto)
        .Field("hour", &SrpSunObject::hour)
        .Field("light", &SrpSunObject::light)
        .Field("TintColor", &SrpSunObject::tintColor)
        .Field("TintIntensity", &SrpSunObject::tintIntensity)
        .Field("sunOffetControl", &SrpSunObject::sunOffsetControl)
        .Requires<MeshFilter>();
}

void SrpCelestialObject::PlaceAround(const Camera& camera, const Vector3& offset) const {
    // With a mesh of radius 1 and a far plane at 1000, the radius is 360 and the centre 288 away.
    // The camera is then inside, and the farthest point at 648. The offset comes on top, so a
    // large one can break this.
    const float size = camera.farClipPlane * 0.36f;
    transform->SetPosition(camera.transform->GetPosition() - transform->GetForward() * size * 0.8f - offset);
    transform->SetLocalScale(Vector3::one * size);
}

float SrpCelestialObject::GetGradientLookup() const { return (1 - transform->GetForward().y) * 0.5f; }

// This and the setter need a profile; callers must check for it first.
float SrpSunObject::GetTimeOfDay() const { return dayNightProfile->timeOfDay; }
void SrpSunObject::SetTimeOfDay(float seconds) const { dayNightProfile->timeOfDay = seconds; }

void SrpSunObject::OnLateFrame() {
    if (isAuto && dayNightProfile) {
        SetTimeOfDay(hour * 3600);
        dayNightProfile->UpdateFromProfile(true);
    }
    Place();
}

// Runs at creation and in each late frame, so a missing mesh or light is filled in later, too,
// while those already set are kept.
void SrpSunObject::Place() {
    MeshFilter* filter = GetMeshFilter();
    if (filter && !filter->GetSharedMesh()) filter->SetSharedMesh(SkySphere::Create("Sun", 1, UVMode::Sphere).Get());
    if (!light) light = GetComponent<Light>();
    const Camera* camera = Camera::Main();
    // What moves is the scene's sun, with the offset of the object that runs this.
    if (dayNightProfile && camera && ofScene) ofScene->PlaceAround(*camera, sunOffsetControl);
}

} // namespace SrpEngine::SrpFeatures
