#pragma once

#include <span>

namespace Engine {

struct FrameTiming {
    double cpuFrameTime = 0, gpuFrameTime = 0; // ms; of the card 0 where it does not tell
};

// How long the last frames took.
struct FrameTimingManager {
    static void Capture();                                   // takes note of all frames that are complete, for the next call
    static int GetLatestTimings(std::span<FrameTiming> out); // the newest first; gives how many there were

    static void BeginFrame();
    static void BeginDrawing();
    static void EndDrawing();
};

} // namespace Engine
