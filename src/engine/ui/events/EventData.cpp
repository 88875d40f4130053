/*
 * Registers the event data types and gives hits their place in the drawing order, for sorting what
 * lies under a pointer.
 */
#include "engine/ui/events/EventData.h"

#include "engine/graphics/scene/Camera.h"
#include "engine/object/text/Format.h"

#include <tuple>

namespace Engine::EventSystems {

ENGINE_DESCRIBE(AbstractEventData) {}
ENGINE_DESCRIBE(BaseEventData) {}
ENGINE_DESCRIBE(AxisEventData) {}
ENGINE_DESCRIBE(PointerEventData) {}

bool RaycastResult::IsDrawnBefore(const RaycastResult& other) const {
    const auto order = [](const RaycastResult& hit) {
        // Compared from left to right. Overlays keep an infinite cameraDepth and so come last;
        // distance is negated because farther canvases are drawn first: -10 is less than -5.
        return std::tuple(hit.cameraDepth, hit.sortingOrder, -hit.distance, hit.sequence, hit.depth);
    };
    return order(*this) < order(other);
}

std::string PointerEventData::ToString() const {
    const auto nameOf = [](const WeakRef<SceneObject>& object) { return object ? object->name : "nothing"; };
    return Format("pointer {0} at {1}, moved {2}, over {3}, pressed {4}, dragging {5}", pointerId, position, delta, nameOf(pointerEnter),
                  nameOf(pointerPress), dragging ? nameOf(pointerDrag) : "nothing");
}

} // namespace Engine::EventSystems
