/*
 * Asks the enabled elements on one object for a size and settles on one answer. One loop serves
 * all six sizes, as the caller passes the getter as a member pointer.
 */
#include "engine/ui/layout/LayoutUtility.h"

#include "engine/ui/canvas/RectTransform.h"

#include <algorithm>

namespace Engine::UI {

static float Ask(const RectTransform& rectangle, float (ILayoutElement::*value)()) {
    float best = 0;
    int highest = INT32_MIN;
    for (const Ref<Component>& component : rectangle.sceneObject->Components()) {
        auto* element = Cast<ILayoutElement>(component.Get());
        if (!element || !component->IsSwitchedOn()) continue;
        const int priority = element->GetLayoutPriority();
        const float size = priority < highest ? -1 : (element->*value)();
        // A negative answer leaves the highest priority as it is, so lower ones still count. With
        // 80 at priority 0 and 50 at priority 1 the result is 50; if priority 1 says -1, it is 80.
        if (size < 0) continue;
        best = priority > highest ? size : std::max(best, size);
        highest = priority;
    }
    return best;
}

float LayoutUtility::GetMinSize(const RectTransform& rectangle, Axis axis) {
    return Ask(rectangle, axis == Axis::Horizontal ? &ILayoutElement::GetMinWidth : &ILayoutElement::GetMinHeight);
}
float LayoutUtility::GetPreferredSize(const RectTransform& rectangle, Axis axis) {
    return std::max(GetMinSize(rectangle, axis),
                    Ask(rectangle, axis == Axis::Horizontal ? &ILayoutElement::GetPreferredWidth : &ILayoutElement::GetPreferredHeight));
}
float LayoutUtility::GetFlexibleSize(const RectTransform& rectangle, Axis axis) {
    return Ask(rectangle, axis == Axis::Horizontal ? &ILayoutElement::GetFlexibleWidth : &ILayoutElement::GetFlexibleHeight);
}

} // namespace Engine::UI
