/*
 * Describes the settings of the engine's own features and registers them by feature name. Two sets
 * of names are in use: the type system knows the members by their field names, while OnEnable
 * hands the same members to AddFeatureSetting under the names of the features. A new feature needs
 * an entry in both lists.
 */
#include "render/pipeline/settings/SRPFeaturesSettings.h"

namespace SrpEngine {

void SRPSceneReflectionSetting::Describe(TypeBuilder<SRPSceneReflectionSetting>& type) {
    // The base fields are added to the same builder first. Without this call the type would lack
    // them, as a static Describe hides that of its base.
    BaseFeatureSetting::Describe(type);
    type.Field("useReflectionTex", &SRPSceneReflectionSetting::useReflectionTex)
        .Field("useRefractionTex", &SRPSceneReflectionSetting::useRefractionTex)
        .Field("useDepthTex", &SRPSceneReflectionSetting::useDepthTex)
        .Field("skyReflectionRtSize", &SRPSceneReflectionSetting::skyReflectionRtSize)
        .Field("reflectionRtSize", &SRPSceneReflectionSetting::reflectionRtSize)
        .Field("refractionRtSize", &SRPSceneReflectionSetting::refractionRtSize);
}

namespace SrpFeatures {

void ReflectionSetting::Describe(TypeBuilder<ReflectionSetting>& type) {
    // Adds the shared base fields, as above, before the two sizes.
    BaseFeatureSetting::Describe(type);
    type.Field("reflectionSize", &ReflectionSetting::reflectionSize).Field("grabSize", &ReflectionSetting::grabSize);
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

// Passes the addresses of members, not copies, so this object keeps ownership of the settings.
void SRPFeaturesSettings::OnEnable() {
    using Names = SrpFeatures::FeaturesName;
    // This name has no constant in FeaturesName and differs from the member's name, so code that
    // looks it up must spell it exactly like this.
    AddFeatureSetting("SRSceneReflection", &sceneReflection);
    AddFeatureSetting(Names::HightFog, &hightFog);
    AddFeatureSetting(Names::LensFare, &lensFare);
    AddFeatureSetting(Names::VolumeLight, &volumeLight);
    AddFeatureSetting(Names::SceneShadowProjector, &sceneShadowProjector);
    AddFeatureSetting(Names::SceneDistort, &sceneDistort);
    // Both reflections have the same type but are separate members, so their sizes can be set
    // independently.
    AddFeatureSetting(Names::WaterReflection, &waterReflection);
    AddFeatureSetting(Names::UIReflection, &uiReflection);
}

} // namespace SrpEngine
