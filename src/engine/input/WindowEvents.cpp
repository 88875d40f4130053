/*
 * Empties SDL's event queue once a frame into the state of input, application, screen and device.
 * `Read` first clears the previous frame's changes, then looks at the first event and removes it
 * only once `Take` has accepted it, so a refused event holds back all behind it and the order
 * survives. Changes of focus and pause merely set flags in `Application`; `TellComponents` later
 * compares these with what components were last told. `Start` must precede both, and `Stop` gives
 * back the sensor and the subsystems.
 */
#include "engine/input/WindowEvents.h"

#include "engine/input/DeviceKeys.h"
#include "engine/input/Input.h"
#include "engine/input/WindowPoints.h"
#include "engine/platform/Application.h"
#include "engine/platform/DeviceState.h"
#include "engine/platform/PlayerPrefs.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Time.h"
#include "engine/scene/Callbacks.h"

#include <SDL.h>

#include <algorithm>

namespace Engine {

namespace {

SDL_Sensor* accelerometer = nullptr;
bool toldFocus = true, toldPause = false; // what components know

void OpenAccelerometer() {
    // A device without sensors is no error: `accelerometer` then stays null.
    if (SDL_InitSubSystem(SDL_INIT_SENSOR) != 0) return;
    for (int i = 0; i < SDL_NumSensors() && !accelerometer; ++i)
        if (SDL_SensorGetDeviceType(i) == SDL_SENSOR_ACCEL) accelerometer = SDL_SensorOpen(i);
}

Vector2 PointOf(int x, int y) {
    // Divides by the last pixel, not by the size: in a window 800 wide, x = 799 gives exactly 1.
    const Vector2 last = WindowPoints::LastPixel();
    return WindowPoints::ToScreen({static_cast<float>(x) / last.x, static_cast<float>(y) / last.y});
}

} // namespace

void WindowEvents::Start() {
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"); // `Application` has its own
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0"); // `Pointers` turns one into the other
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    // Android's back button then arrives as a key instead of closing the activity.
    SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");
    // Long compositions then come whole, as `SDL_TEXTEDITING_EXT`.
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
    SDL_InitSubSystem(SDL_INIT_EVENTS);
    Input::pointers = {};
    Input::keyboard = {};
    SDL_StopTextInput(); // until a text field wants it
    OpenAccelerometer();
}

void WindowEvents::Stop() {
    // The pointer must become null again, as `OpenAccelerometer` searches only while it is.
    if (accelerometer) SDL_SensorClose(std::exchange(accelerometer, nullptr));
    // Opening may have failed, and SDL counts how often a subsystem is started and quit.
    if (SDL_WasInit(SDL_INIT_SENSOR)) SDL_QuitSubSystem(SDL_INIT_SENSOR);
    SDL_QuitSubSystem(SDL_INIT_EVENTS);
}

void WindowEvents::Read() {
    Input::pointers.BeginFrame(Time::GetUnscaledDeltaTime());
    Input::keyboard.BeginFrame();
    DeviceState::sleepTimeout == -1 ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
    // `SDL_PeepEvents` does not gather events from the system itself.
    SDL_PumpEvents();
    const auto next = [](SDL_Event& event, SDL_eventaction action) {
        return SDL_PeepEvents(&event, 1, action, SDL_FIRSTEVENT, SDL_LASTEVENT) > 0;
    };
    // An event that must wait stays first in SDL's queue.
    for (SDL_Event event; next(event, SDL_PEEKEVENT) && Take(event);) next(event, SDL_GETEVENT);
}

bool WindowEvents::Take(const SDL_Event& event) {
    const auto finger = [&] { return WindowPoints::ToScreen({event.tfinger.x, event.tfinger.y}); };
    switch (event.type) {
    case SDL_FINGERDOWN: return Input::pointers.Press(event.tfinger.fingerId, finger());
    case SDL_FINGERMOTION: Input::pointers.Move(event.tfinger.fingerId, finger()); break;
    case SDL_FINGERUP: return Input::pointers.Release(event.tfinger.fingerId, finger());
    case SDL_MOUSEMOTION:
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
    case SDL_MOUSEWHEEL: return TakeMouse(event);

    case SDL_KEYDOWN: Input::keyboard.Press(DeviceKeys::ToKey(event.key.keysym.sym), event.key.repeat); break;
    case SDL_KEYUP: Input::keyboard.Release(DeviceKeys::ToKey(event.key.keysym.sym)); break;
    case SDL_TEXTINPUT:
        if (std::ranges::count(Input::GetTouches(), TouchPhase::Ended, &TouchPoint::phase)) return false; // may be for the field it taps
        Input::keyboard.typedText += event.text.text;
        // The finished text replaces what was being composed.
        Input::keyboard.composition.clear();
        break;
    case SDL_TEXTEDITING: Input::keyboard.composition = event.edit.text; break;
    case SDL_TEXTEDITING_EXT:
        Input::keyboard.composition = event.editExt.text;
        // SDL leaves this text to the receiver to free. The event is always accepted here, so it
        // is not taken a second time.
        SDL_free(event.editExt.text);
        break;

    case SDL_SENSORUPDATE: {
        const float* pull = event.sensor.data;
        // SDL reports metres per second squared, and a device at rest shows the push against
        // gravity. Lying face up it reads about 9.8 on z, which becomes -1: units of gravity,
        // pointing down.
        DeviceState::acceleration = Vector3{pull[0], pull[1], pull[2]} / -SDL_STANDARD_GRAVITY;
        break;
    }
    case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) return LoseFocus();
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) Application::isFocused = true;
        if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) Screen::FollowWindow(event.window.data1, event.window.data2);
        break;
    case SDL_DISPLAYEVENT:
        if (event.display.event == SDL_DISPLAYEVENT_ORIENTATION) ++Screen::turns;
        break;
    // If `LoseFocus` refuses, the event returns in the next frame and sets the same flag again.
    case SDL_APP_DIDENTERBACKGROUND: Application::isPaused = true; return LoseFocus();
    case SDL_APP_DIDENTERFOREGROUND: Application::isPaused = false, Application::isFocused = true; break;
    case SDL_QUIT:
    case SDL_APP_TERMINATING: Application::Quit(); break;
    default: break;
    }
    return true;
}

bool WindowEvents::TakeMouse(const SDL_Event& event) {
    Pointers& pointers = Input::pointers;
    if (event.type == SDL_MOUSEWHEEL) {
        pointers.Turn({event.wheel.preciseX, event.wheel.preciseY});
        return true;
    }
    if (event.type == SDL_MOUSEMOTION) {
        pointers.Move(Pointers::mouse, PointOf(event.motion.x, event.motion.y));
        return true;
    }
    const bool isDown = event.type == SDL_MOUSEBUTTONDOWN;
    const Vector2 point = PointOf(event.button.x, event.button.y);
    if (event.button.button == SDL_BUTTON_LEFT)
        return isDown ? pointers.Press(Pointers::mouse, point) : pointers.Release(Pointers::mouse, point);
    // These two never have to wait, because a `Switch` can show going down and up in the same
    // frame.
    if (event.button.button == SDL_BUTTON_RIGHT) pointers.SetButton(1, isDown);
    if (event.button.button == SDL_BUTTON_MIDDLE) pointers.SetButton(2, isDown);
    return true;
}

bool WindowEvents::LoseFocus() {
    // Comes first, since a refusal must leave keys and focus as they are for the next try.
    if (!Input::pointers.CancelAll()) return false;
    // The window no longer hears of keys let go elsewhere, so they would seem held.
    Input::keyboard.ReleaseAll();
    Application::isFocused = false;
    return true;
}

void WindowEvents::TellComponents() {
    const bool hasFocus = Application::isFocused;
    // A loss of focus is told before a pause, and a gain after its end. Focus that was lost and
    // regained since the last call is not told at all, as the flag again equals `toldFocus`.
    if (!hasFocus && std::exchange(toldFocus, false)) Callbacks::ApplicationFocus(false);
    const bool isPaused = Application::isPaused;
    if (std::exchange(toldPause, isPaused) != isPaused) {
        Callbacks::ApplicationPause(isPaused);
        if (isPaused) PlayerPrefs::Save(); // the system may end the program without a word
    }
    if (hasFocus && !std::exchange(toldFocus, true)) Callbacks::ApplicationFocus(true);
}

} // namespace Engine
