/*
 * Answers static queries for a feature's level from the one table that was last made active.
 */
#include "render/features/FeaturesQuality.h"

#include <algorithm>

namespace Client {

void FeaturesQuality::FeaturesQualityItem::Describe(TypeBuilder<FeaturesQualityItem>& type) {
    type.Field("name", &FeaturesQualityItem::name).Field("limitLevel", &FeaturesQualityItem::limitLevel);
}

ENGINE_DESCRIBE(FeaturesQuality) { type.Field("list", &FeaturesQuality::list); }

int FeaturesQuality::GetLevel(std::string_view name) {
    constexpr int lowest = 3;
    // The reference is weak, so a table that has been destroyed answers like one that was never
    // activated.
    if (!impl) return lowest;
    const auto item = std::ranges::find(impl->list, name, &FeaturesQualityItem::name);
    return item == impl->list.end() ? lowest : item->limitLevel;
}

} // namespace Client
