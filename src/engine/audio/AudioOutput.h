#pragma once

#include <vector>

namespace Engine {

// The sound device. With or without one all else behaves alike, because the `AudioSource`s keep the time.
struct AudioOutput {
    static void Open(); // the system's device, unless the setting `audio` is "none"
    static void Close();
    static void Step(); // once a frame, after everything has moved; in the background the device and all play heads stand still

    // For tests: there is no device, and `Render` makes the samples: 48 kHz, left and right by turns.
    static void OpenLoopback();
    static std::vector<float> Render(int samples);
};

} // namespace Engine
