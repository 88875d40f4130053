/*
 * Keeps the touches, the buttons and the ordered list of what pointers did in a frame. `touches`
 * and `fingers` run in parallel, so entries must be added and removed in both at the same index. A
 * touch that began in this frame must stay visible as such, so `Release` and `CancelAll` refuse to
 * end it and return false; the caller offers the event again after the next `BeginFrame`, which
 * drops ended touches and makes the others stationary.
 */
#include "engine/input/Pointers.h"

#include <algorithm>

namespace Engine {

namespace {

// In the order of `buttons`: index 0 is the right one, 1 the middle one.
constexpr PointerChange::Pointer pointerOf[] = {PointerChange::RightButton, PointerChange::MiddleButton};

} // namespace

TouchPoint* Pointers::Find(int64_t finger) {
    // An ended touch stays listed until the next frame, so a device number may occur twice; only
    // the one that is down counts.
    for (size_t i = 0; i < touches.size(); ++i)
        if (fingers[i] == finger && touches[i].IsDown()) return &touches[i];
    return nullptr;
}

bool Pointers::HasRealFinger() const {
    for (size_t i = 0; i < touches.size(); ++i)
        if (fingers[i] != mouse && touches[i].IsDown()) return true;
    return false;
}

Switch Pointers::GetButton(int button) const {
    if (button == 1 || button == 2) return buttons[static_cast<size_t>(button - 1)];
    const auto first = std::ranges::find(touches, 0, &TouchPoint::fingerId);
    if (button != 0 || first == touches.end()) return {};
    return {first->IsDown(), first->phase == TouchPhase::Began, !first->IsDown()};
}

void Pointers::BeginFrame(float deltaTime) {
    // Runs backwards, so that erasing an entry does not shift those still to be visited.
    for (size_t i = touches.size(); i-- > 0;) {
        if (touches[i].IsDown()) continue;
        touches.erase(touches.begin() + static_cast<ptrdiff_t>(i));
        fingers.erase(fingers.begin() + static_cast<ptrdiff_t>(i));
    }
    for (TouchPoint& touch : touches) {
        touch.phase = TouchPhase::Stationary;
        touch.deltaPosition = {};
        touch.deltaTime = deltaTime;
    }
    for (Switch& button : buttons) button.BeginFrame();
    changes.clear();
    scroll = {};
}

bool Pointers::Press(int64_t finger, const Vector2& at) {
    // True without a new touch: the event is used up, not kept for later. This covers a finger
    // that is already down and the left button while a real finger is.
    if (Find(finger) || (finger == mouse && HasRealFinger())) return true;
    const auto named = [&](int number) { return std::ranges::find(touches, number, &TouchPoint::fingerId); };
    // Stops at the first number that no pressed finger holds. If 0 is down and 1 has just ended,
    // it stops at 1, which is still listed, so the press waits a frame and then gets 1.
    int number = 0;
    while (named(number) != touches.end() && named(number)->IsDown()) ++number;
    if (named(number) != touches.end()) return false; // a quick second tap is one of the same finger
    touches.push_back({number, TouchPhase::Began, at, {}, 0, 0});
    fingers.push_back(finger);
    if (number == 0) position = at;
    Note(PointerChange::Press, number, at);
    return true;
}

bool Pointers::Move(int64_t finger, const Vector2& to) {
    TouchPoint* touch = Find(finger);
    if (touch) {
        // Adds up over the frame: moves from 5 to 8 and on to 12 leave 7.
        touch->deltaPosition += to - touch->position;
        touch->position = to;
        if (touch->phase == TouchPhase::Stationary) touch->phase = TouchPhase::Moved;
        if (touch->fingerId == 0) position = to;
        Note(PointerChange::Move, touch->fingerId, to);
    }
    if (finger == mouse) MoveMouse(to);
    return true;
}

void Pointers::MoveMouse(const Vector2& to) {
    if (HasRealFinger()) return;
    position = to;
    // With the left button held, `Move` has already noted this for its touch.
    if (!Find(mouse)) Note(PointerChange::Move, 0, to);
    for (size_t i = 0; i < buttons.size(); ++i)
        if (buttons[i].isDown) Note(PointerChange::Move, pointerOf[i], to);
}

bool Pointers::Release(int64_t finger, const Vector2& at) {
    TouchPoint* touch = Find(finger);
    if (!touch) return true;
    if (touch->phase == TouchPhase::Began) return false;
    // Notes the last stretch as a move, so that the way is complete before the release.
    if (at.x != touch->position.x || at.y != touch->position.y) Move(finger, at);
    End(*touch, TouchPhase::Ended);
    return true;
}

bool Pointers::CancelAll() {
    // Checked before anything changes, so that a refused call can be repeated whole.
    if (std::ranges::find(touches, TouchPhase::Began, &TouchPoint::phase) != touches.end()) return false;
    for (TouchPoint& touch : touches)
        if (touch.IsDown()) End(touch, TouchPhase::Canceled);
    for (size_t i = 0; i < buttons.size(); ++i) {
        if (buttons[i].isDown) Note(PointerChange::Cancel, pointerOf[i], position);
        buttons[i].Set(false);
    }
    return true;
}

void Pointers::End(TouchPoint& touch, TouchPhase phase) {
    touch.phase = phase;
    Note(phase == TouchPhase::Ended ? PointerChange::Release : PointerChange::Cancel, touch.fingerId, touch.position);
}

void Pointers::SetButton(int button, bool down) {
    const auto index = static_cast<size_t>(button - 1);
    if (buttons[index].isDown == down) return;
    buttons[index].Set(down);
    Note(down ? PointerChange::Press : PointerChange::Release, pointerOf[index], position);
}

void Pointers::Turn(const Vector2& notches) {
    scroll += notches;
    changes.push_back({PointerChange::Wheel, 0, position, notches});
}

// If a pointer moves several times in a row, only the last move counts.
void Pointers::Note(PointerChange::Kind kind, int pointer, const Vector2& at) {
    // Only directly successive moves of one pointer merge. A press or another pointer's move in
    // between starts a new entry, which keeps the order.
    const bool isSameMove =
        kind == PointerChange::Move && !changes.empty() && changes.back().kind == kind && changes.back().pointer == pointer;
    if (isSameMove)
        changes.back().position = at;
    else
        changes.push_back({kind, pointer, at, {}});
}

} // namespace Engine
