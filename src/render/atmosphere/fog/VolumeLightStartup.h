#pragma once

#include "render/atmosphere/day/Sun.h"
#include "render/atmosphere/fog/VolumLight.h"
#include "render/scene/SceneOptimizeMgr.h"

namespace SrpEngine::SrpFeatures {

// Shows the sun and the lit fog of a scene while it is enabled.
class SrpVolumeLightStartup : public ScriptBehaviour {
    ENGINE_TYPE(SrpVolumeLightStartup, ScriptBehaviour)

public:
    Ref<SrpSunObject> sunObject;
    Ref<SrpVolumLightObject> volumLightObject;

protected:
    void Prepare(Ref<VolumLight> volumLight); // makes this sun the scene's
    void AddFeatures(std::string_view featureName);
    void RemoveFeatures();

    void OnCreate() override { Prepare(New<VolumLight>()); }
    void OnEnable() override { AddFeatures({}); }
    void OnDisable() override { RemoveFeatures(); }

private:
    static inline std::vector<const SrpVolumeLightStartup*> shown; // the last one's sun is the scene's

    Ref<Sun> sun;
    Ref<VolumLight> volumLight;
};

} // namespace SrpEngine::SrpFeatures

namespace Client {

// Shows sun and fog only while the main camera is switched on, too, and the client's own settings allow the lit fog.
class VolumeLightStartup : public SrpEngine::SrpFeatures::SrpVolumeLightStartup {
    ENGINE_TYPE(VolumeLightStartup, SrpEngine::SrpFeatures::SrpVolumeLightStartup)

private:
    bool isMainCameraEnabled = false;
    Listeners<SceneOptimizeMgr::MainCameraListener>::Handle listener;

    void OnCreate() override;
    void OnEnable() override;
    void OnStart() override;
    void OnDestroy() override { listener.Remove(); }
    void OnMainCameraEnable(bool isEnable);
};

} // namespace Client
