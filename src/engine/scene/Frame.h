#pragma once

#include <functional>
#include <string_view>

namespace Engine {

// The parts of a frame, in order. What belongs to which: docs/architecture.md.
enum class Phase { Begin, Input, Physics, Frame, Routines, Animation, Late, AfterLate, Render, EndOfFrame, Sweep, Count };

// A frame is a list of steps for each phase. `client/` adds them all in one place, in the order in which they run.
struct Frame {
    static void At(Phase phase, std::string_view name, std::function<void()> step);
    static void Run();   // one frame: clocks first; a step's error is logged and ends that step alone
    static void Clear(); // forgets all steps
    // The steps of this folder: tasks for the main thread, scene loads, callbacks, routines, destruction. What must run before them in a
    // phase is added before.
    static void AddSceneSteps(Phase phase);
    static void AddSceneSteps();
};

} // namespace Engine
