#include "engine/gestures/Gesture.h"

#include <tuple>

namespace Touch {

ENGINE_DESCRIBE(BaseFinger) {}
ENGINE_DESCRIBE(Gesture) {}

Ref<Gesture> Gesture::Clone() const {
    const auto fields = [](auto& g) {
        return std::tie(g.fingerIndex, g.touchCount, g.startPosition, g.position, g.deltaPosition, g.actionTime, g.deltaTime, g.radius,
                        g.swipeVector, g.deltaPinch, g.twoFingerDistance, g.type);
    };
    const Ref<Gesture> copy = New<Gesture>();
    fields(*copy) = fields(*this);
    return copy;
}

} // namespace Touch
