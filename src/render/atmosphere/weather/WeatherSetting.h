#pragma once

#include "engine/graphics/renderers/MeshRenderer.h"
#include "render/atmosphere/weather/WeatherSystem.h"
#include "render/pipeline/Features.h"
#include "render/pipeline/Lack.h"
#include "render/pipeline/settings/SrpFeaturesProfile.h"

namespace SRPWeatherSystem {

using SrpEngine::AttributeFlag, SrpEngine::EffectPasses, SrpEngine::PassEvent, SrpEngine::PipelineContext, SrpEngine::ProcessStep;

// The weather of a scene: clouds, stars and lightning in place of the sky, shafts of sunlight, rain round the main camera. Light, fog and
// rain change only while that camera draws, so nothing of them is left however the weather ends.
class WeatherSetting : public ScriptBehaviour, public SrpEngine::IFeature, public SrpEngine::IFeatureTrigger {
    ENGINE_TYPE(WeatherSetting, ScriptBehaviour)

public:
    Ref<Light> sun;
    Ref<Material> blitMaterial; // passes: picture, shafts, layer
    Ref<WeatherConfig> weatherConfig;
    Ref<MeshRenderer> rainMeshRenderer;
    std::vector<Ref<WeatherSpecialAreaAgent>> weatherSpecialAreaAgents;

    WeatherSystem* GetWeatherSystem() const { return system.get(); } // null while there is no weather

    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;
    void AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::DepthMap | AttributeFlag::SingleInPassEvent; }
    bool OnCheckTrigger(PipelineContext& pipelineContext) override;

private:
    std::unique_ptr<WeatherSystem> system;
    SrpEngine::Lack noMaterial{&Debug::LogWarning}, noSun{&Debug::LogWarning};
    static inline const WeatherSetting* shown = nullptr; // the first enabled one, while the main camera draws; null between pictures
    float oldIntensity = 0, shownIntensity = 0;          // of the sun: the first is restored when the camera has drawn
    Color hour;                                          // of the sky in the last picture; clear: no day passes but its own

    void OnEnable() override;
    void OnDisable() override;
    void Prepare();
    void Begin(PipelineContext& pipelineContext);
    void End();
    void DimSun();
    void ReadHour();
    void ShowRain(const Camera& camera) const;
    void SetSkyValues(const Camera& camera) const;
};

class SrpWeatherSetting : public SrpEngine::Components::Control::SrpFeaturesComponent {
    ENGINE_TYPE(SrpWeatherSetting, SrpEngine::Components::Control::SrpFeaturesComponent)
};

} // namespace SRPWeatherSystem
