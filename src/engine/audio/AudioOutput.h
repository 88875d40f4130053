#pragma once

#include <vector>

namespace Engine {

// Where sound goes. Everything behaves alike with a device, without one and after losing it: only `AudioSource`s keep the time.
struct AudioOutput {
    static void Open(); // the system's device, unless the setting `audio` is "none"
    static void Close();
    static void Step(); // once a frame, when all has its place; in the background the device and all play heads stand still

    // For tests: no device, but samples on demand: 48 kHz, left and right by turns.
    static void OpenLoopback();
    static std::vector<float> Render(int samples);
};

} // namespace Engine
