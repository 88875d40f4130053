#pragma once

#include "core/LateTurn.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/scene/Light.h"
#include "engine/object/maths/Gradient.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Engine {
class Camera;
}

namespace SrpEngine::SrpFeatures {

class SrpDayNightCycleProfile;

// Sits beside a light and holds what the fog's shaders need to know of it.
class SrpCelestialObject : public ScriptBehaviour {
    ENGINE_TYPE(SrpCelestialObject, ScriptBehaviour)

public:
    float shaftMultiplier = 1;
    Vector3 horizonMultiplier; // more light near the horizon: factor, the most that it adds, power by which it fades with the height
    bool isSun = false;        // a note for authors
    float lightPower = 8;
    float lightMultiplier = 1;
    Ref<Light> shownLight;    // the light that it stands for, if any,
    Vector3 viewportPosition; // and its place on the screen

    void PlaceAround(const Camera& camera, const Vector3& offset = {}) const; // as a sphere that its far plane does not cut

    float GetGradientLookup() const; // 0 with the light right below, 0.5 at the horizon, 1 right above
    Color GetGradientColor(const Gradient& gradient) const { return EvaluateGradient(gradient, GetGradientLookup()); }
    static Color EvaluateGradient(const Gradient& gradient, float lookup) { return Weigh(gradient.Evaluate(lookup)); }
    static Color Weigh(const Color& color) { return {color.r * color.a, color.g * color.a, color.b * color.a, color.a}; }
};

} // namespace SrpEngine::SrpFeatures

namespace Client {

// `SrpCelestialObject` under the name that scripts and scenes use. Suns derive from it, too.
class QxCelestialObject : public SrpEngine::SrpFeatures::SrpCelestialObject {
    ENGINE_TYPE(QxCelestialObject, SrpEngine::SrpFeatures::SrpCelestialObject)
};

} // namespace Client

namespace SrpEngine::SrpFeatures {

// The sun: sits beside the light, and keeps a sphere round the main camera, on whose inside its disc is painted.
class SrpSunObject : public Client::QxCelestialObject {
    ENGINE_TYPE(SrpSunObject, Client::QxCelestialObject)

public:
    float rotateYDegrees = 0; // turns its way across the sky
    Ref<Material> material;
    Ref<SrpDayNightCycleProfile> dayNightProfile; // the clock that it follows; without one it stays where it is
    bool isAuto = true;                           // holds the clock at this hour
    float hour = 12;
    Ref<Light> light; // at first the one beside it
    Color tintColor = Color::white;
    float tintIntensity = 1;
    Vector3 sunOffsetControl;

    static inline WeakRef<SrpSunObject> ofScene; // the one that clocks move and fog asks

    static constexpr int lateTurn = Client::LateTurn::Shades;

    MeshFilter* GetMeshFilter() const { return GetComponent<MeshFilter>(); }
    float GetTimeOfDay() const;
    void SetTimeOfDay(float seconds) const;

private:
    void OnCreate() override { Place(); }
    void OnLateFrame() override;
    void Place();
};

} // namespace SrpEngine::SrpFeatures

namespace Client {

class QxSunObject : public SrpEngine::SrpFeatures::SrpSunObject {
    ENGINE_TYPE(QxSunObject, SrpEngine::SrpFeatures::SrpSunObject)
};

} // namespace Client
