/*
 * Describes the profile and its entries, and decides by class name whether a render feature is
 * switched on.
 */
#include "render/pipeline/settings/SrpFeaturesProfile.h"

namespace SrpEngine::Components::Control {

ENGINE_DESCRIBE(SrpFeaturesComponent) {
    type.Field("active", &SrpFeaturesComponent::active)
        .Field("typeFeatureFullName", &SrpFeaturesComponent::typeFeatureFullName)
        .Field("displayName", &SrpFeaturesComponent::displayName);
}

ENGINE_DESCRIBE(SrpFeaturesProfile) {
    type.Field("qualityLevel", &SrpFeaturesProfile::qualityLevel).Field("components", &SrpFeaturesProfile::components);
}

// Empty entries are skipped. The first match decides even when it is inactive, so a later active
// duplicate has no effect; a class without an entry is off.
bool SrpFeaturesProfile::IsQualityEnable(const Type& feature) const {
    for (const auto& component : components)
        if (component && component->typeFeatureFullName == feature.fullName) return component->active;
    return false;
}

} // namespace SrpEngine::Components::Control
