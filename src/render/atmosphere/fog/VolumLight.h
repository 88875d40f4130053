#pragma once

#include "render/atmosphere/fog/FogProfile.h"
#include "render/atmosphere/fog/LightManager.h"
#include "render/pipeline/Features.h"
#include "render/pipeline/settings/SrpFeaturesProfile.h"

namespace SrpEngine::SrpFeatures {

// Fog of a scene in which its lights can be seen.
class SrpVolumLightObject : public ScriptBehaviour {
    ENGINE_TYPE(SrpVolumLightObject, ScriptBehaviour)

public:
    Ref<Material> materialFog;  // draws the fog, and lays it over the picture
    Ref<Material> materialBlur; // softens it, and does the same
    Ref<SrpFogProfile> fogProfile;
    int vLLevel = 0; // 1: drawn as it is, all others: softened
    float fogDirectionalLightScatterIntensity = 2;
    Color fogColor = Color::white;
    float fogStartDepth = 0, fogEndDepth = 0;
    LightManager lightManager;

    void UpdateMaterial(const Camera& camera);

private:
    void OnStart() override { lightManager.UpdateAllLights(); }
};

// How large the fog is drawn.
class VolumeLightSetting : public Components::Control::SrpFeaturesComponent {
    ENGINE_TYPE(VolumeLightSetting, Components::Control::SrpFeaturesComponent)

public:
    RtDimensionSize rtSize = RtDimensionSize::Percent50;
};

class VolumLight : public Sys::Object, public IFeature {
    ENGINE_TYPE(VolumLight, Sys::Object)

public:
    Ref<SrpVolumLightObject> volumLightObject;

    void AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::DepthMap; }

private:
    virtual std::optional<RtDimensionSize> GetSize(const PipelineContext& pipelineContext) const; // empty: no fog
};

} // namespace SrpEngine::SrpFeatures

namespace Client {

class QxVolumLightObject : public SrpEngine::SrpFeatures::SrpVolumLightObject {
    ENGINE_TYPE(QxVolumLightObject, SrpEngine::SrpFeatures::SrpVolumLightObject)

public:
    QxVolumLightObject() { vLLevel = 1; }
};

} // namespace Client

namespace Old::SRP {

// Takes its size from the client's own settings.
class VolumLight : public SrpEngine::SrpFeatures::VolumLight {
    ENGINE_TYPE(VolumLight, SrpEngine::SrpFeatures::VolumLight)

private:
    std::optional<SrpEngine::RtDimensionSize> GetSize(const SrpEngine::PipelineContext& pipelineContext) const override;
};

} // namespace Old::SRP
