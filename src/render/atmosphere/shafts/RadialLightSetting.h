#pragma once

#include "engine/graphics/Texture2D.h"
#include "engine/scene/ScriptBehaviour.h"
#include "render/atmosphere/shafts/SunRays.h"
#include "render/pipeline/Features.h"
#include "render/pipeline/settings/SrpFeaturesProfile.h"

namespace SRPWeatherSystem {

using SrpEngine::AttributeFlag, SrpEngine::EffectPasses, SrpEngine::PassEvent, SrpEngine::PipelineContext;

// Draws the sun and its shafts of light, which pass all that stands before it. For scenes without a weather.
class RadialLightSetting : public ScriptBehaviour, public SunRays, public SrpEngine::IFeature, public SrpEngine::IFeatureTrigger {
    ENGINE_TYPE(RadialLightSetting, ScriptBehaviour)

public:
    bool enableDayNight = false; // the sun's colour is that of the weather
    Ref<Light> sun;
    Color sunColor = Color::white;
    float sunScale = 0.1f;
    Color sunRadialColor = Color::clear;
    float sunColorIntensity = 1;
    float mainLightIntensity = 0; // of the shafts
    DownSample radialDownSample = DownSample::Down_8;
    int radialCount = 2; // rounds of blurring
    Ref<Texture2D> fogTex;
    Ref<Material> blitMaterial; // passes: picture, shafts, layer
    PassEvent passEvent = PassEvent::AfterRenderingTransparents;

    RadialLightSetting();

    void AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override;
    bool OnCheckTrigger(PipelineContext&) override { return blitMaterial && sun; }

private:
    float time = 0;

    void OnEnable() override;
    void OnDisable() override { SrpEngine::Features::Instance().RemoveFeature(*this); }
    bool IsSunInView(const Camera& camera) const;
};

class SrpRadialLightSetting : public SrpEngine::Components::Control::SrpFeaturesComponent {
    ENGINE_TYPE(SrpRadialLightSetting, SrpEngine::Components::Control::SrpFeaturesComponent)
};

} // namespace SRPWeatherSystem
