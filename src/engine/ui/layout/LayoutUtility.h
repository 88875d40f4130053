#pragma once

#include "engine/ui/layout/ILayout.h"

namespace Engine {
class RectTransform;
}

namespace Engine::UI {

enum class Axis { Horizontal = 0, Vertical = 1 };

// What the enabled elements on an object together say: the highest priority wins, then the largest value; 0 if none says anything.
struct LayoutUtility {
    static float GetMinSize(const RectTransform& rectangle, Axis axis);
    static float GetPreferredSize(const RectTransform& rectangle, Axis axis); // never below the minimum
    static float GetFlexibleSize(const RectTransform& rectangle, Axis axis);
};

} // namespace Engine::UI
