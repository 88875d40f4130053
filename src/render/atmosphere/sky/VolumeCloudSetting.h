#pragma once

#include "engine/graphics/Texture3D.h"
#include "engine/graphics/scene/Light.h"
#include "engine/scene/ScriptBehaviour.h"
#include "render/atmosphere/DownSample.h"
#include "render/pipeline/Features.h"
#include "render/pipeline/Lack.h"
#include "render/pipeline/settings/SrpFeaturesProfile.h"

namespace SRPWeatherSystem {

using SrpEngine::AttributeFlag, SrpEngine::EffectPasses, SrpEngine::PassEvent, SrpEngine::PipelineContext;

enum class QualityConfigType { Quality_Low = 0, Quality_Normal = 1, Quality_Good = 2, Quality_Perfect = 3, None = 4 };
ENGINE_ENUM(QualityConfigType, Quality_Low, Quality_Normal, Quality_Good, Quality_Perfect, None)

struct QualityConfig {
    DownSample downSample = DownSample::Down_4;       // of the clouds
    bool enableRadial = true;                         // blurs the picture towards a point:
    Vector4 radialCenter = {0.5f, 0.8f, 0.01f, 0.2f}; // its place, how far, the radius that stays sharp

    static void Describe(TypeBuilder<QualityConfig>& type);
};

// Volumetric clouds in a box, which has the object's place and scale. Their quality follows the frame rate of their first 60 frames.
class VolumeCloudSetting : public ScriptBehaviour, public SrpEngine::IFeature, public SrpEngine::IFeatureTrigger {
    ENGINE_TYPE(VolumeCloudSetting, ScriptBehaviour)

public:
    Ref<Light> vLight;
    Vector3 vLightDir = {1, 0.02f, 0}; // towards the light, without one
    Vector4 step = {0.7f, 1.5f, 0.01f, 0};
    Color topColor = Color::white, botColor = {0.05446779f, 0.5271255f, 0.6792453f, 0};
    float cloudColorRemap = -0.39f, cloudColorDensity = 3.8f;
    Ref<Texture> weatherTex; // where clouds are
    Vector4 weatherTexFlow = {0, 0, 0.001f, 0.001f};
    Ref<Texture3D> shapeNoiseTex;
    Vector4 shapeNoiseMove = {0.1f, 0, 0, 0}, shapeNoiseScale = {0.005f, 0.005f, 0.005f, 0};
    float baseShapeOffset = 10.21f, heightWeight = 0, softLayerCloud = 0;
    Ref<Texture3D> detailNoiseTex;
    Vector4 detailNoiseMove = {0.05f, 0, 0, 0}, detailNoiseScale = {0.05f, 0.05f, 0.05f, 0};
    float cloudAbsIntensity = 3.6f, filterDistance = 1, filterIntensity = 1, detailWeights = 1, densityMultiplier = 1;
    PassEvent passEvent = PassEvent::AfterRenderingTransparents;
    std::vector<QualityConfig> qualityConfig; // by level; at first all four
    Vector2 qualityAD = {25, 40};             // frames a second: below the first the quality falls, above the second it rises
    Ref<Material> cloudMaterial;              // passes: clouds, picture, radial blur

    // Notes for authors.
    QualityConfigType forceQualityConfig = QualityConfigType::Quality_Low;
    bool drawBox = false;

    int GetCurrentQuality() const { return currentQuality; }

    void AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::DepthMap | AttributeFlag::SingleInPassEvent; }
    bool OnCheckTrigger(PipelineContext&) override { return !noMaterial.Check(!cloudMaterial, "请放入云材质"); }

private:
    int currentQuality = 0, framesLeft = 0;
    SrpEngine::Lack noMaterial;

    void OnEnable() override;
    void OnDisable() override { SrpEngine::Features::Instance().RemoveFeature(*this); }
    const QualityConfig& GetQualityConfig();
    void SetValues(const Camera& camera, const QualityConfig& quality) const;
};

class SrpVolumeCloudSetting : public SrpEngine::Components::Control::SrpFeaturesComponent {
    ENGINE_TYPE(SrpVolumeCloudSetting, SrpEngine::Components::Control::SrpFeaturesComponent)
};

} // namespace SRPWeatherSystem
