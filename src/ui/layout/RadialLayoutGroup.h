#pragma once

#include "engine/ui/layout/LayoutGroup.h"

namespace Kestrom {

// Places all its children on a circle, active or not.
class RadialLayoutGroup : public UI::LayoutGroup {
    ENGINE_TYPE(RadialLayoutGroup, UI::LayoutGroup)

public:
    float distance = 0;               // from the middle
    float minAngle = 0, maxAngle = 0; // degrees: what the children share
    float startAngle = 0;             // of the first child

    void SetLayoutHorizontal() override { PlaceChildren(); }
    void SetLayoutVertical() override { PlaceChildren(); }

private:
    void PlaceChildren();
};

} // namespace Kestrom
