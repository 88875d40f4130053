#pragma once

#include "render/pipeline/settings/FeaturesSettings.h"

namespace SrpEngine {

// How ponds mirror the scene.
struct SRPSceneReflectionSetting : BaseFeatureSetting {
    bool useReflectionTex = false; // `_ReflectionTexture`: all on the layer `Reflection`
    bool useRefractionTex = false; // `_RefractionTexture`
    bool useDepthTex = false;      // how deep the water is, as `_CameraDepthTexture`
    RtDimensionSize skyReflectionRtSize = RtDimensionSize::Percent50;
    RtDimensionSize reflectionRtSize = RtDimensionSize::Percent50;
    RtDimensionSize refractionRtSize = RtDimensionSize::Percent50;

    static void Describe(TypeBuilder<SRPSceneReflectionSetting>& type);
};

namespace SrpFeatures {

// The names of the engine's own features.
struct FeaturesName {
    static constexpr const char* HightFog = "HightFog";
    static constexpr const char* SceneShadowProjector = "SceneShadowProjector";
    static constexpr const char* LensFare = "LensFare";
    static constexpr const char* WaterReflection = "WaterReflection";
    static constexpr const char* UIReflection = "UIReflection";
    static constexpr const char* VolumeLight = "VolumeLight";
    static constexpr const char* SceneDistort = "SceneDistort";
};

struct ReflectionSetting : BaseFeatureSetting {
    RtDimensionSize reflectionSize = RtDimensionSize::Percent50, grabSize = RtDimensionSize::Percent50;

    static void Describe(TypeBuilder<ReflectionSetting>& type);
};

} // namespace SrpFeatures

// The settings of the engine's own features.
class SRPFeaturesSettings : public FeaturesSettings {
    ENGINE_TYPE(SRPFeaturesSettings, FeaturesSettings)

public:
    SRPSceneReflectionSetting sceneReflection;
    BaseFeatureSetting hightFog, lensFare, volumeLight;
    TargetSetting sceneShadowProjector, sceneDistort;
    SrpFeatures::ReflectionSetting waterReflection, uiReflection;

private:
    void OnEnable() override;
};

} // namespace SrpEngine
