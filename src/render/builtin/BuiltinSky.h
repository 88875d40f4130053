#pragma once

#include "engine/graphics/pipeline/CommandBuffer.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/scene/CameraBehaviour.h"
#include "render/atmosphere/day/DayNightCycleProfile.h"
#include "render/atmosphere/day/SunObject.h"
#include "render/atmosphere/fog/LightManager.h"

namespace Client {

// Passes the sun, and the lights that shone when it started, to shaders.
class QxLightManager final : public ScriptBehaviour {
    ENGINE_TYPE(QxLightManager, ScriptBehaviour)

public:
    float FogDirectionalLightScatterIntensity = 2;
    std::vector<Ref<QxCelestialObject>> Suns; // only scenes' own code fills it

    static QxLightManager* Instance(); // null if there is none, which is logged once
    QxCelestialObject* SunPerspective();
    void UpdateAllLights() { lights.UpdateAllLights(); }
    void UpdateShaderVariables(Camera& camera);

private:
    SrpEngine::SrpFeatures::LightManager lights;
    Ref<QxCelestialObject> sunPerspective;

    void OnStart() override { UpdateAllLights(); }
    void OnLateFrame() override;
};

class QxAtmosphereProfile final : public ScriptableObject {
    ENGINE_TYPE(QxAtmosphereProfile, ScriptableObject)

public:
    float MieG = 0.62f; // how much the air scatters forwards: below 1
};

class QxSkyProfile final : public ScriptableObject {
    ENGINE_TYPE(QxSkyProfile, ScriptableObject)

public:
    Ref<QxAtmosphereProfile> AtmosphereProfile;

    void UpdateSkySphere(const Camera& camera, QxLightManager& lights) const;
    static void SetGlobalSkyParameters(float mieG, const QxCelestialObject* sun);
};

// Keeps the suns within the camera's view.
class QxSkySphere final : public ScriptBehaviour {
    ENGINE_TYPE(QxSkySphere, ScriptBehaviour)

public:
    Ref<QxSkyProfile> SkyProfile;

    void Follow(Camera& camera);
};

class QxSphereCreator final : public ScriptBehaviour {
    ENGINE_TYPE(QxSphereCreator, ScriptBehaviour)

public:
    MeshFilter* GetMeshFilter() const { return GetComponent<MeshFilter>(); }
    MeshRenderer* GetMeshRenderer() const { return GetComponent<MeshRenderer>(); }
    Material* GetMaterial() const { return GetMeshRenderer() ? GetMeshRenderer()->GetSharedMaterial() : nullptr; }
};

// Holds a clock at an hour.
class QxDayNightCycleManager final : public ScriptBehaviour {
    ENGINE_TYPE(QxDayNightCycleManager, ScriptBehaviour)

public:
    Ref<QxDayNightCycleProfile> DayNightProfile;
    bool Auto = true;
    float hour = 12;

    float GetTimeOfDay() const { return DayNightProfile ? DayNightProfile->timeOfDay : 0; }
    void SetTimeOfDay(float seconds) const {
        if (DayNightProfile) DayNightProfile->timeOfDay = seconds;
    }

private:
    void OnFrame() override;
};

// Shaders find the depth of the camera's solid things as `_QxDepthTexture`, while `_DepthType` is 1.
class QxCameraDepth final : public CameraBehaviour {
    ENGINE_TYPE(QxCameraDepth, CameraBehaviour)

    Ref<Camera> camera;
    Ref<CommandBuffer> buffer;

    void OnEnable() override;
    void OnBeforeRender() override;
    void OnDisable() override;
};

} // namespace Client
