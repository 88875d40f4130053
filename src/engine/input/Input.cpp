/*
 * Hands the frame's text and key presses to callers in order and simulates a player. The
 * simulating calls only push events into SDL's queue, so they take the same path as those of a
 * device: `WindowEvents::Read` fetches them later and changes the two static objects defined here,
 * which the getters then read.
 */
#include "engine/input/Input.h"

#include "engine/input/DeviceKeys.h"
#include "engine/input/WindowPoints.h"
#include "engine/platform/Screen.h"

#include <SDL.h>

#include <algorithm>

namespace Engine {

Pointers Input::pointers;
Keyboard Input::keyboard;

// A sixteenth of an inch, but at least 10 pixels: 320 dpi give 20, and below 160 dpi the minimum
// holds.
float Input::DragThreshold() { return std::max(10.0f, Screen::GetDpi() / 16); }

void Input::StartTextInput(const Rect& field) {
    const Vector2 last = WindowPoints::LastPixel();
    // The upper edge is the largest y here, since the screen counts up from its bottom while
    // fractions and window pixels count down from the top.
    const Vector2 topLeft = Maths::Scale(WindowPoints::ToFractions({field.x, field.GetYMax()}), last);
    const Vector2 bottomRight = Maths::Scale(WindowPoints::ToFractions({field.GetXMax(), field.y}), last);
    const Vector2 size = bottomRight - topLeft;
    const SDL_Rect area{Maths::ToInt(topLeft.x), Maths::ToInt(topLeft.y), Maths::ToInt(size.x), Maths::ToInt(size.y)};
    SDL_SetTextInputRect(&area);
    SDL_StartTextInput();
}
void Input::StopTextInput() { SDL_StopTextInput(); }
bool Input::IsTextInputOpen() { return SDL_IsTextInputActive(); }

void Input::ReadTyping(const std::function<void(std::string_view)>& type, const std::function<void(const KeyPress&)>& press) {
    const std::string typed = keyboard.typedText; // copies, as either may end with another focus
    const std::vector<KeyPress> presses = keyboard.presses;
    size_t done = 0;
    // Passes on the text between the last position and `end`. With "abc" typed and a key whose
    // `typedBefore` is 2, the calls are type "ab", press, type "c".
    const auto typeUntil = [&](size_t end) {
        if (end > done) type(std::string_view(typed).substr(done, end - done));
        done = end;
    };
    for (const KeyPress& next : presses) {
        typeUntil(next.typedBefore);
        press(next);
    }
    typeUntil(typed.size());
}

void Input::Touch(int finger, TouchPhase phase, const Vector2& position) {
    // Finger events carry fractions of the window, which `WindowEvents` turns back into screen
    // pixels.
    const Vector2 fractions = WindowPoints::ToFractions(position);
    SDL_Event event{};
    event.type = phase == TouchPhase::Began ? SDL_FINGERDOWN : phase == TouchPhase::Moved ? SDL_FINGERMOTION : SDL_FINGERUP;
    event.tfinger.fingerId = finger;
    event.tfinger.x = fractions.x;
    event.tfinger.y = fractions.y;
    SDL_PushEvent(&event);
}

void Input::Key(KeyCode key, bool down) {
    SDL_Event event{};
    event.type = down ? SDL_KEYDOWN : SDL_KEYUP;
    event.key.keysym.sym = DeviceKeys::ToCode(key);
    SDL_PushEvent(&event);
}

void Input::Type(const std::string& text) {
    SDL_Event event{};
    event.type = SDL_TEXTINPUT;
    for (size_t at = 0; at < text.size();) { // an event takes only so much, and no part of a character
        // One byte stays free for the terminator. The loop below steps back while the next piece
        // would begin with a UTF-8 continuation byte, so a character that does not fit whole moves
        // to the next event.
        size_t length = std::min(text.size() - at, sizeof(event.text.text) - 1);
        while (at + length < text.size() && (text[at + length] & 0xC0) == 0x80) --length;
        SDL_strlcpy(event.text.text, text.c_str() + at, length + 1);
        SDL_PushEvent(&event);
        at += length;
    }
}

void Input::Focus(bool has) {
    SDL_Event event{};
    event.type = SDL_WINDOWEVENT;
    event.window.event = has ? SDL_WINDOWEVENT_FOCUS_GAINED : SDL_WINDOWEVENT_FOCUS_LOST;
    SDL_PushEvent(&event);
}

} // namespace Engine
