/*
 * Turns the gestures of one finger into the offset of a thumb and reports it at intervals. A
 * gesture that `Take` accepts sets `finger`; after that only gestures with this index move the
 * thumb, and `OnFrame` raises `OnDragUpdate` with the latest offset, even while the finger rests.
 * The end of the gesture, a change of scene and destruction all lead to `Release`, which frees the
 * finger and puts the parts back.
 */
#include "ui/touch/UIJoystick.h"

#include "engine/gestures/GestureInput.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Time.h"
#include "engine/scene/SceneManager.h"
#include "engine/ui/canvas/RectTransformUtility.h"

namespace Client {

using Touch::GestureInput;

ENGINE_DESCRIBE(UIJoystick) {
    type.Field("radius", &UIJoystick::radius)
        .Field("visibleRoot", &UIJoystick::visibleRoot)
        .Field("thumb", &UIJoystick::thumb)
        .Field("bg", &UIJoystick::bg)
        .Field("mode", &UIJoystick::mode)
        .Field("eventInterval", &UIJoystick::eventInterval)
        .Field("rotateBG", &UIJoystick::rotateBG)
        .Field("isAutoFade", &UIJoystick::isAutoFade);
    CopyNotes(&UIJoystick::home);
}

static RectTransform* RectOf(const Ref<SceneObject>& object) { return object ? object->GetComponent<RectTransform>() : nullptr; }

void UIJoystick::OnCreate() {
    const auto child = [&](const char* name) {
        const Transform* found = transform->Find(name);
        return found ? found->GetComponent<RectTransform>() : nullptr;
    };
    canvas = Canvas::Of(*this);
    if (!thumb) thumb = child("thumb");
    if (!bg) bg = child("bg");
    if (thumb) thumbParent = thumb->GetParentRect();
    // Kept apart from the public `mode`, which may change later: `OnDestroy` must leave the same
    // events that were joined here.
    hearsSwipes = mode == JoystickMode::Dynamic;
    if (hearsSwipes && isAutoFade && visibleRoot) visibleRoot->SetActive(false);
    ListenToGestures(true);
}

void UIJoystick::ListenToGestures(bool isOn) {
    const auto listen = [&](auto& event, const auto& handler) { isOn ? event += handler : event -= handler; };
    const auto begin = Bind<&UIJoystick::OnDragBeginHandler>(*this), drag = Bind<&UIJoystick::OnDragHandler>(*this),
               end = Bind<&UIJoystick::OnDragEndHandler>(*this);
    if (hearsSwipes) {
        listen(GestureInput::On_SwipeStart, begin);
        listen(GestureInput::On_Swipe, drag);
        listen(GestureInput::On_SwipeEnd, end);
    } else {
        listen(GestureInput::On_TouchStart, begin);
        listen(GestureInput::On_TouchDown, drag);
        listen(GestureInput::On_TouchUp, end);
    }
    listen(GestureInput::On_Cancel, end);
    listen(SceneManager::activeSceneChanged, Bind<&UIJoystick::OnChangeScene>(*this));
}

void UIJoystick::OnStart() {
    if (const RectTransform* shown = RectOf(visibleRoot))
        home.Keep(shown->GetAnchoredPosition());
    else
        Debug::LogWarning("[UIJoystick] No finger can hold the stick without its `visibleRoot`, the object on the canvas that shows it",
                          this);
}

bool UIJoystick::IsInCorner(const Vector2& screen) const {
    // With a ratio of 0.3 on a screen of 1920 by 1080 the side is 576 pixels in both directions.
    // With the initial ratio of 0 no point of the screen is in the corner.
    const float side = screenRatio * static_cast<float>(std::max(Screen::GetWidth(), Screen::GetHeight()));
    return screen.x < side && screen.y < side;
}

// Returns whether a finger that comes down there holds the stick.
bool UIJoystick::Take(const Vector2& screen) {
    RectTransform* shown = RectOf(visibleRoot);
    if (!shown) return false;
    const Camera* camera = canvas ? canvas->GetCamera() : nullptr;
    if (mode == JoystickMode::Fixed || (mode == JoystickMode::LocalDynamic && !IsInCorner(screen)))
        return RectTransformUtility::RectangleContainsScreenPoint(*shown, screen, camera);
    // In the remaining cases the stick itself moves to the finger, so the point is needed in the
    // coordinates of its parent.
    const RectTransform* parent = shown->GetParentRect();
    Vector2 place;
    if (!parent || !RectTransformUtility::ScreenPointToLocalPointInRectangle(*parent, screen, camera, place)) return false;
    shown->SetLocalPosition({place.x, place.y, 0});
    return true;
}

void UIJoystick::OnDragBeginHandler(Touch::Gesture* gesture) {
    // `Take` may move the stick, so it is asked last, once it is clear that no other finger holds
    // it.
    if (!thumb || finger || !Take(gesture->startPosition)) return;
    finger = gesture->fingerIndex;
    // Lets the next `OnFrame` report at once, as long as the interval is not above a second.
    lastEventTime = -1;
    Raise(OnIsTouched, true, *finger);
    Raise(OnDragBegin, 0.0f, 0.0f);
}

void UIJoystick::OnDragHandler(Touch::Gesture* gesture) {
    // An empty `finger` equals no index, so gestures that never took the stick end here too.
    if (finger != gesture->fingerIndex || !thumb || !thumbParent) return;
    const Camera* camera = canvas ? canvas->GetCamera() : nullptr;
    Vector2 place;
    if (!RectTransformUtility::ScreenPointToLocalPointInRectangle(*thumbParent, gesture->position, camera, place)) return;
    const float distance = place.Magnitude();
    // Shortens the offset to the radius and keeps its direction: with radius 80, (120, 160) is 200
    // long and becomes (48, 64). A distance of 0 is never divided by.
    offset = distance > radius ? place * (radius / distance) : place;
    thumb->SetLocalPosition({offset.x, offset.y, 0});
    // The background is unturned when the thumb is straight below the centre (-90 + 90 = 0); a
    // thumb to the right turns it by 90 degrees.
    if (rotateBG && bg) bg->SetLocalEulerAngles({0, 0, std::atan2(offset.y, offset.x) / Maths::degreesToRadians + 90});
}

void UIJoystick::OnDragEndHandler(Touch::Gesture* gesture) {
    if (finger == gesture->fingerIndex) Release();
}

void UIJoystick::OnFrame() {
    if (!finger || Time::Real() < lastEventTime + eventInterval) return;
    lastEventTime = Time::Real();
    Raise(OnDragUpdate, offset.x, offset.y);
}

void UIJoystick::Release() {
    // The finger is cleared before the listeners hear of it, so a listener that calls `Release`
    // again doesn't raise this twice. `OnDragEnd` below is raised even if no finger held the
    // stick, as after a change of scene.
    if (std::exchange(finger, {})) Raise(OnIsTouched, false, -1);
    offset = {};
    if (visibleRoot && mode == JoystickMode::Dynamic && isAutoFade) visibleRoot->SetActive(false);
    if (RectTransform* shown = RectOf(visibleRoot); shown && home && mode != JoystickMode::Fixed) shown->SetAnchoredPosition(*home);
    if (thumb) thumb->SetLocalPosition({});
    if (rotateBG && bg) bg->SetLocalRotation({});
    Raise(OnDragEnd, 0.0f, 0.0f);
}

// Lets go of the stick first, as the hero would run on for ever otherwise.
void UIJoystick::OnDestroy() {
    ListenToGestures(false);
    if (finger) Release();
}

} // namespace Client
