#pragma once

#include "engine/input/Input.h"

namespace Client {

// Keys with which developers move about in scenes. While somebody types, no key counts as held.
struct HeldKeys {
    static bool Get(KeyCode key) { return Input::GetKey(key) && !Input::IsTextInputOpen(); }
    static Vector2 GetDirection() { // of W, A, S and D
        const auto held = [](KeyCode key) { return Get(key) ? 1.0f : 0.0f; };
        return {held(KeyCode::D) - held(KeyCode::A), held(KeyCode::W) - held(KeyCode::S)};
    }
};

} // namespace Client
