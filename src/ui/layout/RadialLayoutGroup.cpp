/*
 * Spreads the children over an arc by their place among the siblings, in the same way in both
 * layout passes.
 */
#include "ui/layout/RadialLayoutGroup.h"

namespace Kestrom {

ENGINE_DESCRIBE(RadialLayoutGroup) {
    type.Field("distance", &RadialLayoutGroup::distance)
        .Field("minAngle", &RadialLayoutGroup::minAngle)
        .Field("maxAngle", &RadialLayoutGroup::maxAngle)
        .Field("startAngle", &RadialLayoutGroup::startAngle);
}

void RadialLayoutGroup::PlaceChildren() {
    const int count = transform->GetChildCount();
    for (int i = 0; i < count; ++i) {
        auto* child = Cast<RectTransform>(transform->GetChild(i));
        if (!child) continue;
        constexpr Vector2 middle = {0.5f, 0.5f};
        child->SetAnchorMin(middle);
        child->SetAnchorMax(middle);
        child->SetPivot(middle);
        // The range is divided by the count, so `maxAngle` itself is not reached: four children
        // from 0 to 360 degrees stand 90 apart, at 0, 90, 180 and 270 from the start. A child that
        // is skipped leaves its place empty.
        const float angle =
            (startAngle + (maxAngle - minAngle) / static_cast<float>(count) * static_cast<float>(i)) * Maths::degreesToRadians;
        child->SetLocalPosition({distance * std::cos(angle), distance * std::sin(angle), 0});
    }
}

} // namespace Kestrom
