#pragma once

#include "engine/input/Pointers.h"
#include "engine/object/maths/Rect.h"

#include <functional>
#include <span>

namespace Engine {

// What the player does, constant within a frame. Positions are pixels of the screen from the bottom left.
struct Input {
    static bool GetKey(KeyCode key) { return keyboard.Get(key).isDown; }
    static bool GetKeyDown(KeyCode key) { return keyboard.Get(key).wentDown; } // only in this frame, like the next
    static bool GetKeyUp(KeyCode key) { return keyboard.Get(key).wentUp; }

    // 0 is the left button, which the first finger counts as; 1 the right one, 2 the middle one.
    static bool GetMouseButton(int button) { return pointers.GetButton(button).isDown; }
    static bool GetMouseButtonDown(int button) { return pointers.GetButton(button).wentDown; }
    static bool GetMouseButtonUp(int button) { return pointers.GetButton(button).wentUp; }
    static Vector3 GetMousePosition() { return {pointers.position.x, pointers.position.y, 0}; } // or that of the first finger
    static Vector2 GetMouseScrollDelta() { return pointers.scroll; }                            // notches; up and right are positive

    static std::span<const TouchPoint> GetTouches() { return pointers.touches; }
    static int GetTouchCount() { return static_cast<int>(pointers.touches.size()); }
    static std::span<const PointerChange> PointerChanges() { return pointers.changes; }
    static float DragThreshold(); // a finger that has moved further neither taps nor clicks

    static std::span<const KeyPress> KeyPresses() { return keyboard.presses; }
    static const std::string& GetTypedText() { return keyboard.typedText; } // of this frame
    // Passes on typed texts and pressed keys in the order in which they came.
    static void ReadTyping(const std::function<void(std::string_view)>& type, const std::function<void(const KeyPress&)>& press);
    static const std::string& GetComposition() { return keyboard.composition; } // what an input method has not finished yet
    // Between these two calls typed text arrives and the on-screen keyboard is open, unless the player closes it.
    static void StartTextInput(const Rect& field); // which the keyboard and lists of characters leave free
    static void StopTextInput();
    static bool IsTextInputOpen();

    // Simulate the player, for tests and recordings. The next frame sees it, in the order of the calls.
    static void Touch(int finger, TouchPhase phase, const Vector2& position); // Began, Moved or Ended
    static void Key(KeyCode key, bool down);
    static void Type(const std::string& text);
    static void Focus(bool has); // of the window; to lose it cancels all touches

private:
    friend struct WindowEvents;
    static Pointers pointers;
    static Keyboard keyboard;
};

} // namespace Engine
