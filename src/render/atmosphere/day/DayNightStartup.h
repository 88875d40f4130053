#pragma once

#include "engine/graphics/scene/RenderSettings.h"
#include "engine/object/maths/AnimationCurve.h"
#include "engine/object/maths/Gradient.h"
#include "render/pipeline/Features.h"
#include "render/pipeline/settings/SrpFeaturesProfile.h"

namespace SrpEngine::Lightmap {

class DayNight;

// What an hour with a sky of this colour makes of things in the air, as in lib/Day.glsl: they never shine by themselves.
inline Color Dimmed(const Color& color, const Color& hour) {
    return Maths::Min(color, Maths::Scale(color, Color{hour.r, hour.g, hour.b, 1}));
}

// Moves the time of day in a scene whose lightmaps hold several hours. Sun, fog and sky follow it.
class DayNightStartup : public ScriptBehaviour {
    ENGINE_TYPE(DayNightStartup, ScriptBehaviour)

public:
    bool isUpdate = true;        // time goes on by itself; else it is set by the progress
    bool isFeatureUpdate = true; // off: all stays as it is
    float dayNightProg = 0;      // 0 to 1
    float dayNightTimeSpeed = 10;
    float dayNightTime = 0; // these two in seconds of the day
    float timeLength = 1800;

    // All curves and gradients run over the day.
    bool sunMove = false;
    Ref<Light> sunLight;
    AnimationCurve mainLightAngle = AnimationCurve::EaseInOut(0, 0, 1, 1); // above the horizon, in half turns
    float mainLightAngleY = -224.792f;
    Gradient mainLightColor;
    AnimationCurve mainLightStrength = mainLightAngle; // of its shadows
    AnimationCurve mainLightIntensity = mainLightAngle;
    Gradient nfFog, heightFogNear, heightFogFar; // without these fog and mist have their own colours, dimmed as the sky
    Gradient grassColor, skyColor;
    AnimationCurve lightmapLerp = mainLightAngle; // from one baked hour to the next
    int dayNightTexCount = 2;                     // baked hours, 2 or 4; others, or if the scene has only one: the first one for ever

private:
    Ref<DayNight> feature;

    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;
};

// Applies the time of day to the scene, once in each frame of the main camera.
class DayNight : public Sys::Object, public IFeature {
    ENGINE_TYPE(DayNight, Sys::Object)

public:
    explicit DayNight(DayNightStartup& setting) : setting(setting) {}

    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::SingleInPassEvent; }
    void GiveBack(); // restores the scene's fog, and lightmaps without an hour

private:
    DayNightStartup& setting;
    WeakRef<RenderSettings> changed;
    Color oldFogColor;

    void GiveBackFog();
    void LightScene(float progress);
    int GetBakedHours() const;
    void BlendLightmaps(float progress) const;
};

class DayNightSettings : public Components::Control::SrpFeaturesComponent {
    ENGINE_TYPE(DayNightSettings, Components::Control::SrpFeaturesComponent)
};

} // namespace SrpEngine::Lightmap
