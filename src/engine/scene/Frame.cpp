/*
 * Runs a frame as a fixed series of phases, each a list of steps filled through `At`. `Run`
 * advances the time, then goes through the phases in the order of their numbers, with start passes
 * before three of them; the physics phase may repeat within a frame. `AddSceneSteps` fills in the
 * engine's own steps, and the steps of a phase run in the order in which they were added.
 */
#include "engine/scene/Frame.h"

#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/profiling/Profiler.h"
#include "engine/scene/Callbacks.h"
#include "engine/scene/FrameTasks.h"
#include "engine/scene/Routine.h"
#include "engine/scene/SceneManager.h"

#include <array>

namespace Engine {

namespace {

struct Step {
    std::string name;
    std::function<void()> run;
    // Built from `name`, which must therefore be declared above it.
    Sampler sampler{name};
};
std::array<std::vector<Step>, static_cast<size_t>(Phase::Count)> steps;

void RunPhase(Phase phase) {
    for (const Step& step : steps[static_cast<size_t>(phase)]) {
        step.sampler.Begin();
        Debug::Guard("Frame", step.name, step.run);
        step.sampler.End();
    }
}

void RunPhysics() {
    while (Time::NextPhysicsStep()) RunPhase(Phase::Physics);
    Time::EndPhysicsSteps();
}

} // namespace

void Frame::At(Phase phase, std::string_view name, std::function<void()> step) {
    // Not for use from a step of the same phase, as `RunPhase` is walking this list then.
    steps[static_cast<size_t>(phase)].push_back({std::string(name), std::move(step)});
}

void Frame::Clear() {
    for (auto& phase : steps) phase.clear();
}

void Frame::Run() {
    Time::NextFrame();
    for (int number = 0; number < static_cast<int>(Phase::Count); ++number) {
        const auto phase = static_cast<Phase>(number);
        // One pass serves all physics steps of a frame: what the first of them enables joins in
        // before `OnFrame` and gets its first `OnPhysicsStep` in a later frame.
        if (phase == Phase::Physics || phase == Phase::Frame || phase == Phase::Late) Callbacks::Start();
        if (phase == Phase::Physics)
            RunPhysics();
        else
            RunPhase(phase);
    }
}

void Frame::AddSceneSteps(Phase phase) {
    switch (phase) {
    case Phase::Begin:
        At(phase, "tasks for the main thread", [] { MainThread().Step(); });
        return At(phase, "scene loads", &SceneManager::LoadWaiting);
    case Phase::Physics: return At(phase, "OnPhysicsStep", &Callbacks::PhysicsStep);
    case Phase::Frame: return At(phase, "OnFrame", &Callbacks::Frame);
    case Phase::Routines: return At(phase, "routines", &Routines::Step);
    case Phase::Late:
        return At(phase, "OnLateFrame", [] {
            Callbacks::Start(); // of what scrolling has made
            Callbacks::LateFrame();
        });
    case Phase::AfterLate: return At(phase, "tasks before drawing", [] { BeforeDrawing().Step(); });
    case Phase::EndOfFrame: return At(phase, "routines", &Routines::StepEndOfFrame);
    case Phase::Sweep:
        return At(phase, "destroyed objects", [] {
            SceneManager::UnloadWaiting();
            DestroyRequested();
            // Last, so that it comes after the objects that the two calls above have ended.
            Objects::Sweep();
        });
    default: break;
    }
}

void Frame::AddSceneSteps() {
    for (int phase = 0; phase < static_cast<int>(Phase::Count); ++phase) AddSceneSteps(static_cast<Phase>(phase));
}

} // namespace Engine
