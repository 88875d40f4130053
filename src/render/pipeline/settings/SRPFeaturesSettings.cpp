#include "render/pipeline/settings/SRPFeaturesSettings.h"

namespace SrpEngine {

void SRPSceneReflectionSetting::Describe(TypeBuilder<SRPSceneReflectionSetting>& type) {
    type.Field("enable", &SRPSceneReflectionSetting::enable)
        .Field("featureName", &SRPSceneReflectionSetting::featureName)
        .Field("useReflectionTex", &SRPSceneReflectionSetting::useReflectionTex)
        .Field("useRefractionTex", &SRPSceneReflectionSetting::useRefractionTex)
        .Field("useDepthTex", &SRPSceneReflectionSetting::useDepthTex)
        .Field("skyReflectionRtSize", &SRPSceneReflectionSetting::skyReflectionRtSize)
        .Field("reflectionRtSize", &SRPSceneReflectionSetting::reflectionRtSize)
        .Field("refractionRtSize", &SRPSceneReflectionSetting::refractionRtSize);
}

namespace SrpFeatures {

void SwitchSetting::Describe(TypeBuilder<SwitchSetting>& type) {
    type.Field("enable", &SwitchSetting::enable).Field("featureName", &SwitchSetting::featureName);
}

void TargetSetting::Describe(TypeBuilder<TargetSetting>& type) {
    type.Field("enable", &TargetSetting::enable).Field("featureName", &TargetSetting::featureName).Field("rtSize", &TargetSetting::rtSize);
}

void ReflectionSetting::Describe(TypeBuilder<ReflectionSetting>& type) {
    type.Field("enable", &ReflectionSetting::enable)
        .Field("featureName", &ReflectionSetting::featureName)
        .Field("reflectionSize", &ReflectionSetting::reflectionSize)
        .Field("grabSize", &ReflectionSetting::grabSize);
}

} // namespace SrpFeatures

ENGINE_DESCRIBE(SRPFeaturesSettings) {
    type.Field("sceneReflection", &SRPFeaturesSettings::sceneReflection)
        .Field("hightFog", &SRPFeaturesSettings::hightFog)
        .Field("lensFare", &SRPFeaturesSettings::lensFare)
        .Field("volumeLight", &SRPFeaturesSettings::volumeLight)
        .Field("sceneShadowProjector", &SRPFeaturesSettings::sceneShadowProjector)
        .Field("sceneDistort", &SRPFeaturesSettings::sceneDistort)
        .Field("waterReflection", &SRPFeaturesSettings::waterReflection)
        .Field("uiReflection", &SRPFeaturesSettings::uiReflection);
}

void SRPFeaturesSettings::OnEnable() {
    using Names = SrpFeatures::FeaturesName;
    AddFeatureSetting("SRSceneReflection", &sceneReflection);
    AddFeatureSetting(Names::HightFog, &hightFog);
    AddFeatureSetting(Names::LensFare, &lensFare);
    AddFeatureSetting(Names::VolumeLight, &volumeLight);
    AddFeatureSetting(Names::SceneShadowProjector, &sceneShadowProjector);
    AddFeatureSetting(Names::SceneDistort, &sceneDistort);
    AddFeatureSetting(Names::WaterReflection, &waterReflection);
    AddFeatureSetting(Names::UIReflection, &uiReflection);
}

} // namespace SrpEngine
