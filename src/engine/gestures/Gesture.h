#pragma once

#include "engine/object/Actions.h"
#include "engine/object/Type.h"

namespace Touch {

using namespace Engine;

// The number of each is that of its `Handler`.
enum class EvtType {
    None = 0,
    TouchCancel = 1,
    TouchStart = 3,
    TouchDown = 4,
    TouchUp = 5,
    SimpleTap = 6,
    SwipeStart = 14,
    Swipe = 15,
    SwipeEnd = 16,
    Pinch = 27,
    OverUIElement = 38,
    UIElementTouchUp = 39,
};
ENGINE_ENUM(EvtType, None, TouchCancel, TouchStart, TouchDown, TouchUp, SimpleTap, SwipeStart, Swipe, SwipeEnd, Pinch, OverUIElement,
            UIElementTouchUp)

// What all events tell about a finger. Positions are in pixels from the bottom left, times in seconds of real time.
class BaseFinger : public Sys::Object {
    ENGINE_TYPE(BaseFinger, Sys::Object)

public:
    int fingerIndex = 0, touchCount = 0; // of all fingers that are down
    Vector2 startPosition, position, deltaPosition;
    float actionTime = 0; // since it came down
    float deltaTime = 0;  // since its last event
    float radius = 0;
};

// What a finger does. For two fingers that pinch, the position lies between them and the index is that of the first. Each finger has one
// record, which is used again for every event.
class Gesture : public BaseFinger {
    ENGINE_TYPE(Gesture, BaseFinger)

public:
    Vector2 swipeVector;  // since the last event; at the end of the swipe the whole way
    float deltaPinch = 0; // by how much two fingers went apart
    float twoFingerDistance = 0;
    EvtType type = EvtType::None;

    Ref<Gesture> Clone() const; // for whoever keeps it
};

// The types of all handlers, by their index in the list that scripts know. Most of them have no event.
template <int Number> ENGINE_DELEGATE_FAMILY(Handler, void, Gesture*);
template <EvtType Type> using HandlerOf = Handler<static_cast<int>(Type)>;

} // namespace Touch
