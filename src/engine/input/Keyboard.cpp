/*
 * Keeps which keys are down and what was pressed and typed in this frame. `BeginFrame` clears the
 * changes, while held keys and the composition carry over.
 */
#include "engine/input/Keyboard.h"

namespace Engine {

void Switch::Set(bool down) {
    // Repeats of a held key stop here, so `wentDown` is set once, though `presses` lists each
    // repeat.
    if (down == isDown) return;
    isDown = down;
    (down ? wentDown : wentUp) = true;
}

Switch Keyboard::Get(KeyCode key) const {
    // A negative number becomes a huge index and fails the range check.
    const auto index = static_cast<size_t>(key); // scripts may give any number
    return index < keys.size() ? keys[index] : Switch();
}

void Keyboard::BeginFrame() {
    for (Switch& key : keys) key.BeginFrame();
    presses.clear();
    typedText.clear();
}

void Keyboard::Press(KeyCode key, bool isRepeat) {
    if (key == KeyCode::None) return;
    const auto isHeld = [&](KeyCode left, KeyCode right) { return Get(left).isDown || Get(right).isDown; };
    keys[static_cast<size_t>(key)].Set(true);
    presses.push_back({key, isRepeat, isHeld(KeyCode::LeftShift, KeyCode::RightShift), isHeld(KeyCode::LeftControl, KeyCode::RightControl),
                       typedText.size()});
}

void Keyboard::Release(KeyCode key) { keys[static_cast<size_t>(key)].Set(false); }
void Keyboard::ReleaseAll() {
    for (Switch& key : keys) key.Set(false);
}

} // namespace Engine
