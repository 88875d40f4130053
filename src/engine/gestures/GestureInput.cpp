/*
 * Once a frame, Step hands the touches one by one to the instance enabled last, where Follow
 * brings the finger's Gesture up to date and raises the events. Begin settles a finger's role as
 * it comes down: over the user interface, second in a pinch, or on its own and free to tap or
 * swipe. Release and Cancel end that role. Handlers run in the middle of all this and may switch
 * instances or cancel fingers, so the instance and `isDown` are looked up afresh along the way.
 * Handlers are static and shared, whereas fingers belong to one instance.
 */
#include "engine/gestures/GestureInput.h"

#include "engine/input/Input.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/ui/events/EventSystem.h"

namespace Touch {

using EventSystems::EventSystem;

ENGINE_DESCRIBE(GestureInput) { type.Field("enable", &GestureInput::enable); }

namespace {

constexpr float longestTap = 1;      // seconds
constexpr float pixelsPerNotch = 40; // of a pinch with the wheel

std::vector<GestureInput*> enabledOnes; // in order of enabling

} // namespace

GestureInput* GestureInput::Instance() { return enabledOnes.empty() ? nullptr : enabledOnes.back(); }

// The former instance keeps its place in the list and becomes the current one again once this one
// is disabled.
void GestureInput::OnEnable() {
    GestureInput* former = Instance();
    enabledOnes.push_back(this); // first, as handlers of what ends now may disable this one, too
    if (former) former->CancelAll();
}
void GestureInput::OnDisable() {
    // Taken out before the cancelling, so that handlers run by CancelAll already see the next
    // instance in line.
    std::erase(enabledOnes, this);
    CancelAll();
}

// An instance switched off here stays in the list. If it is the last one, touches go to nobody
// rather than to an earlier instance.
void GestureInput::SetEnable(bool on) {
    enable = on;
    if (!on) CancelAll();
}

void GestureInput::ForgetHandlers() {
    On_TouchStart = {}, On_TouchDown = {}, On_TouchUp = {}, On_Cancel = {};
    On_SimpleTap = {}, On_SwipeStart = {}, On_Swipe = {}, On_SwipeEnd = {}, On_Pinch = {};
    On_OverUIElement = {}, On_UIElementTouchUp = {};
    hasWarned = false, framesAlone = 0;
}

// Warns once if somebody listens, but no `GestureInput` is active: at the first touch or, if there is none at all, after half a second.
void GestureInput::WarnOfListeners() {
    const bool isHeard = On_TouchStart || On_TouchDown || On_SimpleTap || On_SwipeStart || On_Swipe || On_Pinch || On_OverUIElement;
    if (hasWarned || !isHeard) return;
    // The count moves on in frames with listeners and no instance, so the search runs once, in the
    // 30th of them: half a second at 60 frames per second.
    const bool isMissing = ++framesAlone == 30 && FindObjectsOfType<GestureInput>(true).empty();
    hasWarned = isMissing || !Input::GetTouches().empty();
    if (hasWarned) Debug::LogWarning("[GestureInput] Touches have no effect: add { \"GestureInput\": {} } to an active object");
}

void GestureInput::Step() {
    if (!Instance()) WarnOfListeners();
    for (const TouchPoint& touch : Input::GetTouches())
        if (GestureInput* input = Instance(); input && input->enable) input->Follow(touch); // handlers may have enabled another one
    if (Instance() && Instance()->enable) FollowWheel();
}

// Any handler may cancel the finger. Then no further events follow.
void GestureInput::Follow(const TouchPoint& touch) {
    // The list holds pointers, so growing it does not move a Finger that a partner points to.
    const auto number = static_cast<size_t>(touch.fingerId);
    while (fingers.size() <= number) fingers.push_back(std::make_unique<Finger>());
    Finger& finger = *fingers[number];
    const bool begins = touch.phase == TouchPhase::Began, ends = touch.phase == TouchPhase::Ended;
    if (begins && enable) Begin(finger, touch);
    // A finger that came down while another instance was in charge has not begun here, and is
    // ignored until it comes down anew.
    if (!finger.isDown) return;

    Gesture& gesture = *finger.gesture;
    gesture.touchCount = Input::GetTouchCount();
    gesture.position = touch.position;
    gesture.deltaPosition = touch.deltaPosition;
    gesture.actionTime = static_cast<float>(Time::Real() - finger.began);
    gesture.deltaTime = touch.deltaTime;
    if (touch.phase == TouchPhase::Canceled) return Cancel(finger);
    if (begins) finger.Report(On_TouchStart);
    if (ends)
        finger.Report(On_TouchUp);
    else
        finger.Report(On_TouchDown);
    if (finger.isOverUi && ends)
        finger.Report(On_UIElementTouchUp);
    else if (finger.isOverUi)
        finger.Report(On_OverUIElement);
    else if (finger.partner && !ends)
        FollowPinch(finger);
    else if (!finger.partner && !finger.isSpent)
        FollowSwipe(finger, ends);
    if (ends) Release(finger);
}

void GestureInput::Begin(Finger& finger, const TouchPoint& touch) {
    const Ref<Gesture> gesture = finger.gesture;
    // Clears the swipe, partner and spent marks of the last touch, but keeps the Gesture object.
    finger = {.gesture = gesture,
              .began = Time::Real(),
              .swiped = Time::Real(),
              .isDown = true,
              .isOverUi = EventSystem::IsPointerOverObject(touch.fingerId)};
    gesture->fingerIndex = touch.fingerId;
    // Takes back the movement of this frame: at x = 105 with a delta of 5, the finger started at
    // 100.
    gesture->startPosition = touch.position - touch.deltaPosition;
    gesture->swipeVector = {};
    if (finger.isOverUi) return;
    for (const auto& other : fingers) {
        // A third finger beside a pinching pair finds both taken, so it can tap or swipe by
        // itself.
        const bool rests = other->isDown && !other->isOverUi && !other->isSwiping && !other->isSpent && !other->partner;
        if (other.get() == &finger || !rests) continue;
        finger.partner = other.get();
        other->partner = &finger;
        finger.isSecond = true;
        finger.distance = Maths::Distance(other->gesture->position, gesture->startPosition);
        return;
    }
}

void GestureInput::FollowSwipe(Finger& finger, bool ends) {
    Gesture& gesture = *finger.gesture;
    const Vector2 whole = gesture.position - gesture.startPosition, next = gesture.position - finger.swipedTo;
    const auto tell = [&](const auto& handlers, const Vector2& way) {
        gesture.swipeVector = way;
        gesture.deltaTime = static_cast<float>(Time::Real() - finger.swiped);
        finger.swipedTo = gesture.position;
        finger.swiped = Time::Real();
        finger.Report(handlers);
    };
    // Stands before the start, so that the frame with On_SwipeStart has no On_Swipe. With a
    // threshold of 10, moving from 100 to 112 starts the swipe with 12; going on to 115 then
    // reports 3, and lifting there ends it with the whole 15.
    if (finger.isSwiping && next != Vector2::zero) tell(On_Swipe, next);
    if (!finger.isSwiping && whole.Magnitude() > Input::DragThreshold()) {
        // Set before the event, so that a finger cancelled by its handler still gets On_SwipeEnd.
        finger.isSwiping = true;
        tell(On_SwipeStart, whole);
    }
    if (ends && finger.isSwiping) tell(On_SwipeEnd, whole);
    if (ends && !finger.isSwiping && gesture.actionTime <= longestTap) finger.Report(On_SimpleTap);
}

// Only the second finger raises events, because by then both have their new places.
void GestureInput::FollowPinch(Finger& finger) {
    if (!finger.isSecond) return;
    const Gesture &first = *finger.partner->gesture, &second = *finger.gesture;
    const float distance = Maths::Distance(first.position, second.position);
    // Positive when the fingers move apart: a distance that grows from 200 to 230 gives 30, and
    // 230 is kept for the next frame.
    pinch->deltaPinch = distance - std::exchange(finger.distance, distance);
    if (pinch->deltaPinch == 0) return;
    pinch->fingerIndex = first.fingerIndex;
    pinch->touchCount = second.touchCount;
    pinch->startPosition = (first.startPosition + second.startPosition) / 2;
    pinch->position = (first.position + second.position) / 2;
    pinch->deltaPosition = (first.deltaPosition + second.deltaPosition) / 2;
    pinch->actionTime = second.actionTime;
    pinch->deltaTime = second.deltaTime;
    pinch->twoFingerDistance = distance;
    Report(*pinch, On_Pinch);
}

// A turn of the wheel becomes a pinch in a Gesture of its own: a scroll of -2 gives a deltaPinch
// of -80.
void GestureInput::FollowWheel() {
    for (const PointerChange& change : Input::PointerChanges()) {
        if (change.kind != PointerChange::Wheel || change.scroll.y == 0 || EventSystem::IsPointerOverObject(0)) continue;
        const Ref<Gesture> gesture = New<Gesture>();
        gesture->touchCount = Input::GetTouchCount();
        gesture->startPosition = gesture->position = change.position;
        gesture->deltaPinch = change.scroll.y * pixelsPerNotch;
        Report(*gesture, On_Pinch);
    }
}

// The partner left behind is marked as spent, so it neither taps, swipes nor pairs up until it
// comes down again.
void GestureInput::Release(Finger& finger) {
    finger.isDown = false;
    if (!finger.partner) return;
    finger.partner->isSpent = true;
    finger.partner->partner = nullptr;
    finger.partner = nullptr;
}

// Releases first: with `isDown` off, a handler that sets off CancelAll again does not reach this
// finger twice. The events therefore go through the static Report, as the one in Finger would stay
// silent.
void GestureInput::Cancel(Finger& finger) {
    Release(finger);
    Report(*finger.gesture, On_Cancel);
    if (!finger.isSwiping) return;
    finger.gesture->swipeVector = finger.gesture->position - finger.gesture->startPosition;
    Report(*finger.gesture, On_SwipeEnd);
}

void GestureInput::CancelAll() {
    for (const auto& finger : fingers)
        if (finger->isDown) Cancel(*finger);
}

} // namespace Touch
