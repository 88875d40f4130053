#pragma once

#include "render/pipeline/settings/FeaturesSettings.h"

namespace Client {

using SrpEngine::BaseFeatureSetting, SrpEngine::TargetSetting;

// The names that the client's features go by.
struct FeaturesName {
    static constexpr const char* HightFog = "HightFog";
    static constexpr const char* SceneShadowProjector = "SceneShadowProjector";
    static constexpr const char* UiShadowProjector = "UiShadowProjector";
    static constexpr const char* LensFare = "LensFare";
    static constexpr const char* WaterReflection = "WaterReflection";
    static constexpr const char* VolumeLight = "VolumeLight";
    static constexpr const char* SceneReflection = "SceneReflection";
    static constexpr const char* UiReflection = "UiReflection";
    static constexpr const char* RadialBlur = "RadialBlur";
    static constexpr const char* SceneDistort = "SceneDistort";
    static constexpr const char* DepthMap = "DepthMap";
    static constexpr const char* Fxaa = "Fxaa";
};

struct WaterReflectionSetting : BaseFeatureSetting {
    SrpEngine::RtDimensionSize reflectionSize = SrpEngine::RtDimensionSize::Percent30;
    SrpEngine::RenderingLayerMask reflectionRenders = SrpEngine::RenderingLayerMask::Default; // what shows in it

    static void Describe(TypeBuilder<WaterReflectionSetting>& type);
};

// The settings of the client's features, one asset for each quality level. Features that need more than a switch read them here.
class QxFeaturesSettings : public SrpEngine::FeaturesSettings {
    ENGINE_TYPE(QxFeaturesSettings, SrpEngine::FeaturesSettings)

public:
    BaseFeatureSetting hightFog, lensFare, radialBlurSetting, depthMapSetting, fxaaSetting;
    TargetSetting sceneShadowProjector, uiShadowProjector, volumeLight, sceneDistortSetting;
    WaterReflectionSetting waterReflection, sceneReflection, uiReflection;

private:
    void OnEnable() override;
};

} // namespace Client
