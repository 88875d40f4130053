#pragma once

#include "engine/input/KeyCode.h"

#include <array>
#include <string>
#include <vector>

namespace Engine {

// A key or a button in this frame. One that was only tapped went down and up.
struct Switch {
    bool isDown = false, wentDown = false, wentUp = false;

    void Set(bool down);
    void BeginFrame() { wentDown = wentUp = false; }
};

// A pressed key, for text fields: these need the order in which keys and texts came.
struct KeyPress {
    KeyCode key;
    bool isRepeat, shift, control;
    size_t typedBefore; // bytes of this frame's typed text that came before it
};

// Keys and texts of this frame.
class Keyboard {
public:
    std::vector<KeyPress> presses;
    std::string typedText, composition;

    Switch Get(KeyCode key) const;
    void BeginFrame();
    void Press(KeyCode key, bool isRepeat);
    void Release(KeyCode key);
    void ReleaseAll();

private:
    std::array<Switch, static_cast<size_t>(KeyCode::Menu) + 1> keys;
};

} // namespace Engine
