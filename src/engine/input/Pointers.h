#pragma once

#include "engine/input/Keyboard.h"
#include "engine/object/maths/Vectors.h"

#include <cstdint>

namespace Engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Canceled };

// A finger in this frame. It has one phase a frame: if it comes and goes within one, it ends in the next.
struct TouchPoint {
    int fingerId; // the lowest free number, from 0
    TouchPhase phase;
    Vector2 position, deltaPosition; // pixels from the bottom left; the way in this frame, also of one that has just come down
    float deltaTime;                 // the time that this way took
    float radius;                    // 0 where the device does not report it

    bool IsDown() const { return phase < TouchPhase::Ended; }
};

// What a pointer did, in order of arrival. Moves without a press are those of the mouse.
struct PointerChange {
    enum Kind { Press, Move, Release, Cancel, Wheel };
    enum Pointer { RightButton = -2, MiddleButton = -3 }; // other pointers are fingers

    Kind kind;
    int pointer;
    Vector2 position;
    Vector2 scroll; // of the wheel: notches, up and right are positive
};

// Fingers and the mouse in this frame. The left mouse button is a finger while no real one is down.
class Pointers {
public:
    static constexpr int64_t mouse = INT64_MIN; // its number among the device's fingers

    std::vector<TouchPoint> touches; // in order of coming down
    std::vector<PointerChange> changes;
    Vector2 position; // of the mouse or the first finger, whichever moved last
    Vector2 scroll;

    Switch GetButton(int button) const; // 0 left or the first finger, 1 right, 2 middle
    void BeginFrame(float deltaTime);

    // Each returns false if the event must wait for the next frame, with all that came after it.
    bool Press(int64_t finger, const Vector2& at);
    bool Move(int64_t finger, const Vector2& to);
    bool Release(int64_t finger, const Vector2& at);
    bool CancelAll();

    void SetButton(int button, bool down); // right or middle
    void Turn(const Vector2& notches);

private:
    std::vector<int64_t> fingers; // the device's numbers of the touches
    std::array<Switch, 2> buttons;

    TouchPoint* Find(int64_t finger);
    bool HasRealFinger() const;
    void Note(PointerChange::Kind kind, int pointer, const Vector2& at);
    void MoveMouse(const Vector2& to);
    void End(TouchPoint& touch, TouchPhase phase);
};

} // namespace Engine
