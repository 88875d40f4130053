/*
 * Makes the client's feature settings editable as fields and findable by name. The descriptions
 * list the fields of the asset, and `OnEnable` then enters the address of each setting under its
 * `FeaturesName`. A new setting therefore needs a member, a described field and an entry in
 * `OnEnable`.
 */
#include "render/features/QxFeaturesSettings.h"

namespace Client {

void WaterReflectionSetting::Describe(TypeBuilder<WaterReflectionSetting>& type) {
    // Lists the base's fields as well, which would otherwise be missing from the description of a
    // reflection.
    BaseFeatureSetting::Describe(type);
    type.Field("reflectionSize", &WaterReflectionSetting::reflectionSize)
        .Field("reflectionRenders", &WaterReflectionSetting::reflectionRenders);
}

ENGINE_DESCRIBE(QxFeaturesSettings) {
    // These field names are separate from the lookup names: `radialBlurSetting` here is found as
    // `RadialBlur`.
    type.Field("hightFog", &QxFeaturesSettings::hightFog)
        .Field("sceneShadowProjector", &QxFeaturesSettings::sceneShadowProjector)
        .Field("uiShadowProjector", &QxFeaturesSettings::uiShadowProjector)
        .Field("lensFare", &QxFeaturesSettings::lensFare)
        .Field("waterReflection", &QxFeaturesSettings::waterReflection)
        .Field("sceneReflection", &QxFeaturesSettings::sceneReflection)
        .Field("uiReflection", &QxFeaturesSettings::uiReflection)
        .Field("volumeLight", &QxFeaturesSettings::volumeLight)
        .Field("radialBlurSetting", &QxFeaturesSettings::radialBlurSetting)
        .Field("sceneDistortSetting", &QxFeaturesSettings::sceneDistortSetting)
        .Field("depthMapSetting", &QxFeaturesSettings::depthMapSetting)
        .Field("fxaaSetting", &QxFeaturesSettings::fxaaSetting);
}

// The pointers lead to members of this asset, so they hold only as long as it lives, and a setting
// must not be moved out of it.
void QxFeaturesSettings::OnEnable() {
    AddFeatureSetting(FeaturesName::DepthMap, &depthMapSetting);
    AddFeatureSetting(FeaturesName::HightFog, &hightFog);
    AddFeatureSetting(FeaturesName::LensFare, &lensFare);
    AddFeatureSetting(FeaturesName::SceneShadowProjector, &sceneShadowProjector);
    AddFeatureSetting(FeaturesName::UiShadowProjector, &uiShadowProjector);
    AddFeatureSetting(FeaturesName::WaterReflection, &waterReflection);
    AddFeatureSetting(FeaturesName::SceneReflection, &sceneReflection);
    AddFeatureSetting(FeaturesName::UiReflection, &uiReflection);
    AddFeatureSetting(FeaturesName::VolumeLight, &volumeLight);
    AddFeatureSetting(FeaturesName::RadialBlur, &radialBlurSetting);
    AddFeatureSetting(FeaturesName::SceneDistort, &sceneDistortSetting);
    AddFeatureSetting(FeaturesName::Fxaa, &fxaaSetting);
}

} // namespace Client
