/*
 * Translates between the key codes of SDL and those of the engine. Codes up to Delete are the same
 * on both sides and pass through unchanged, and the others are looked up in one table that serves
 * both directions. It keeps no state, so the order of calls doesn't matter.
 */
#include "engine/input/DeviceKeys.h"

#include <SDL_keyboard.h>

#include <algorithm>
#include <utility>

namespace Engine {

// Keys whose codes differ. Those with a character have its code on both sides.
// clang-format off
static constexpr std::pair<int32_t, KeyCode> keys[] = {
    {SDLK_UP, KeyCode::UpArrow}, {SDLK_DOWN, KeyCode::DownArrow}, {SDLK_RIGHT, KeyCode::RightArrow}, {SDLK_LEFT, KeyCode::LeftArrow},
    {SDLK_INSERT, KeyCode::Insert}, {SDLK_HOME, KeyCode::Home}, {SDLK_END, KeyCode::End}, {SDLK_PAGEUP, KeyCode::PageUp},
    {SDLK_PAGEDOWN, KeyCode::PageDown}, {SDLK_F1, KeyCode::F1}, {SDLK_F2, KeyCode::F2}, {SDLK_F3, KeyCode::F3}, {SDLK_F4, KeyCode::F4},
    {SDLK_F5, KeyCode::F5}, {SDLK_F6, KeyCode::F6}, {SDLK_F7, KeyCode::F7}, {SDLK_F8, KeyCode::F8}, {SDLK_F9, KeyCode::F9},
    {SDLK_F10, KeyCode::F10}, {SDLK_F11, KeyCode::F11}, {SDLK_F12, KeyCode::F12}, {SDLK_RSHIFT, KeyCode::RightShift},
    {SDLK_LSHIFT, KeyCode::LeftShift}, {SDLK_RCTRL, KeyCode::RightControl}, {SDLK_LCTRL, KeyCode::LeftControl},
    {SDLK_RALT, KeyCode::RightAlt}, {SDLK_LALT, KeyCode::LeftAlt}, {SDLK_HELP, KeyCode::Help}, {SDLK_PRINTSCREEN, KeyCode::Print},
    {SDLK_CANCEL, KeyCode::Break}, {SDLK_MENU, KeyCode::Menu}, {SDLK_APPLICATION, KeyCode::Menu}, {SDLK_CLEAR, KeyCode::Clear},
    {SDLK_PAUSE, KeyCode::Pause}, {SDLK_KP_ENTER, KeyCode::Return}, {SDLK_AC_BACK, KeyCode::Escape}, // the last one is the phone's back key
};
// clang-format on

KeyCode DeviceKeys::ToKey(int32_t code) {
    // The letter a is 97 on both sides. SDL marks keys without a character with a high bit, so the
    // arrows lie far above Delete and need the table.
    if (code <= SDLK_DELETE) return static_cast<KeyCode>(code);
    const auto known = std::ranges::find(keys, code, [](const auto& key) { return key.first; });
    return known != std::end(keys) ? known->second : KeyCode::None;
}

int32_t DeviceKeys::ToCode(KeyCode key) {
    if (key <= KeyCode::Delete) return static_cast<int32_t>(key);
    const auto known = std::ranges::find(keys, key, [](const auto& pair) { return pair.second; });
    // The first match wins where two codes share a key: `Menu` gives `SDLK_MENU`, not
    // `SDLK_APPLICATION`.
    return known != std::end(keys) ? known->first : SDLK_UNKNOWN;
}

// Tells whether the platform supports such a keyboard, not whether it is open.
bool DeviceKeys::AreOnScreen() { return SDL_HasScreenKeyboardSupport(); }

} // namespace Engine
