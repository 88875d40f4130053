/*
 * Keeps a table from feature names to settings that live elsewhere, and answers whether a feature
 * is on.
 */
#include "render/pipeline/settings/FeaturesSettings.h"

namespace SrpEngine {

ENGINE_DESCRIBE(FeaturesSettings) { type.Field("qualityLevel", &FeaturesSettings::qualityLevel); }

void FeaturesSettings::AddFeatureSetting(const std::string& featureName, BaseFeatureSetting* setting) {
    if (!setting) return;
    setting->featureName = featureName;
    // Stores the bare pointer without owning it.
    settings[featureName] = setting;
}

BaseFeatureSetting* FeaturesSettings::GetFeatureSetting(std::string_view featureName) const {
    // The map's `std::less<>` lets it search by view without building a string.
    const auto found = settings.find(featureName);
    return found == settings.end() ? nullptr : found->second;
}

bool FeaturesSettings::IsQualityEnable(std::string_view featureName) const {
    const BaseFeatureSetting* setting = GetFeatureSetting(featureName);
    // An unknown name counts as off.
    return setting && setting->enable;
}

void FeaturesSettings::MarkDirty() {
    // Needs no null check, since `AddFeatureSetting` turns null away.
    for (const auto& [name, setting] : settings) setting->isDirty = true;
}

} // namespace SrpEngine
