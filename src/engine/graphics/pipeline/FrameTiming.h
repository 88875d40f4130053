#pragma once

#include <span>

namespace Engine {

struct FrameTiming {
    double cpuFrameTime = 0, gpuFrameTime = 0; // ms; `gpuFrameTime` is 0 if the card can't measure it
};

// How long the last frames took.
struct FrameTimingManager {
    static void Capture();                                   // takes note of all frames that are complete, for the next call
    static int GetLatestTimings(std::span<FrameTiming> out); // the newest first; returns how many there were

    static void BeginFrame();
    static void BeginDrawing();
    static void EndDrawing();
};

} // namespace Engine
