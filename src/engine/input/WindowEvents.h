#pragma once

union SDL_Event;

namespace Engine {

// Reads the events of the window and passes them on: to `Input`, `Application`, `DeviceState` and components.
struct WindowEvents {
    static void Start();
    static void Stop();

    static void Read();           // first in the phase `Input`
    static void TellComponents(); // last: `OnApplicationFocus`, `OnApplicationPause`

private:
    static bool Take(const SDL_Event& event); // false if it must wait for the next frame
    static bool TakeMouse(const SDL_Event& event);
    static bool LoseFocus();
};

} // namespace Engine
