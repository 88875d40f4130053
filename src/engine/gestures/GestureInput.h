#pragma once

#include "engine/gestures/Gesture.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Engine {
struct TouchPoint;
}

namespace Touch {

// Turns touches into gestures. Of several, the one that was enabled last handles the fingers that come down from then on.
// `On_...`, `enable`, `instance` and `current` are their names for scripts.
class GestureInput : public ScriptBehaviour {
    ENGINE_TYPE(GestureInput, ScriptBehaviour)

public:
    // For all fingers.
    static inline HandlerOf<EvtType::TouchStart> On_TouchStart;
    static inline HandlerOf<EvtType::TouchDown> On_TouchDown; // in every frame while down
    static inline HandlerOf<EvtType::TouchUp> On_TouchUp;
    static inline HandlerOf<EvtType::TouchCancel> On_Cancel;
    // For fingers that came down beside the user interface. One that taps never swipes, and the other way round.
    static inline HandlerOf<EvtType::SimpleTap> On_SimpleTap;
    static inline HandlerOf<EvtType::SwipeStart> On_SwipeStart;
    static inline HandlerOf<EvtType::Swipe> On_Swipe;
    static inline HandlerOf<EvtType::SwipeEnd> On_SwipeEnd; // also when it was cancelled
    // Two fingers, or the wheel. Fingers of a pinch do nothing else until they are lifted.
    static inline HandlerOf<EvtType::Pinch> On_Pinch;
    // For fingers that came down on the user interface.
    static inline HandlerOf<EvtType::OverUIElement> On_OverUIElement; // in every frame while down
    static inline HandlerOf<EvtType::UIElementTouchUp> On_UIElementTouchUp;

    static inline Ref<Gesture> current; // while handlers run
    static GestureInput* Instance();

    bool GetEnable() const { return enable; }
    void SetEnable(bool on); // off cancels what is under way

    static void Step(); // once a frame, behind the pointer events
    static void ForgetHandlers();

private:
    struct Finger {
        Ref<Gesture> gesture = New<Gesture>();
        double began = 0, swiped = 0; // when it came down, and its last swipe event
        Vector2 swipedTo;             // where that was
        Finger* partner = nullptr;    // while they pinch
        float distance = 0;           // from it; kept by the second one
        bool isDown = false, isOverUi = false, isSwiping = false;
        bool isSecond = false, isSpent = false; // in a pinch, and after one

        template <class H> void Report(const H& handlers) const {
            if (isDown) GestureInput::Report(*gesture, handlers);
        }
    };
    std::vector<std::unique_ptr<Finger>> fingers; // by number
    Ref<Gesture> pinch = New<Gesture>();
    bool enable = true;
    static inline bool hasWarned = false;
    static inline int framesAlone = 0; // of listeners, without a `GestureInput`

    void OnEnable() override;
    void OnDisable() override;

    void Follow(const TouchPoint& touch);
    void Begin(Finger& finger, const TouchPoint& touch);
    void FollowSwipe(Finger& finger, bool ends);
    void FollowPinch(Finger& finger);
    static void WarnOfListeners();
    static void FollowWheel();
    static void Release(Finger& finger);
    static void Cancel(Finger& finger);
    void CancelAll();

    template <int Type> static void Report(Gesture& gesture, const Handler<Type>& handlers) {
        gesture.type = static_cast<EvtType>(Type);
        const Ref<Gesture> outer = std::exchange(current, &gesture);
        Raise(handlers, &gesture);
        current = outer;
    }
};

} // namespace Touch
