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
    Sampler sampler{name};
};
std::array<std::vector<Step>, static_cast<size_t>(Phase::Count)> steps;

void RunPhase(Phase phase) {
    for (const Step& step : steps[static_cast<size_t>(phase)]) {
        step.sampler.Begin();
        try {
            step.run();
        } catch (const std::exception& error) {
            Debug::LogException(std::runtime_error("[Frame]" + step.name + ", " + error.what()));
        }
        step.sampler.End();
    }
}

void RunPhysics() {
    while (Time::NextPhysicsStep()) RunPhase(Phase::Physics);
    Time::EndPhysicsSteps();
}

} // namespace

void Frame::At(Phase phase, std::string_view name, std::function<void()> step) {
    steps[static_cast<size_t>(phase)].push_back({std::string(name), std::move(step)});
}

void Frame::Clear() {
    for (auto& phase : steps) phase.clear();
}

void Frame::Run() {
    Time::NextFrame();
    for (int number = 0; number < static_cast<int>(Phase::Count); ++number) {
        const auto phase = static_cast<Phase>(number);
        if (phase == Phase::Physics || phase == Phase::Frame || phase == Phase::Late) Callbacks::Start();
        if (phase == Phase::Physics)
            RunPhysics();
        else
            RunPhase(phase);
    }
}

void Frame::AddSceneSteps() {
    At(Phase::Begin, "tasks for the main thread", [] { MainThread().Step(); });
    At(Phase::Begin, "scene loads", &SceneManager::LoadWaiting);
    At(Phase::Physics, "OnPhysicsStep", &Callbacks::PhysicsStep);
    At(Phase::Frame, "OnFrame", &Callbacks::Frame);
    At(Phase::Routines, "routines", &Routines::Step);
    At(Phase::Late, "OnLateFrame", [] {
        Callbacks::Start(); // of what scrolling has made
        Callbacks::LateFrame();
    });
    At(Phase::EndOfFrame, "routines", &Routines::StepEndOfFrame);
    At(Phase::Sweep, "destroyed objects", [] {
        SceneManager::UnloadWaiting();
        DestroyRequested();
        Objects::Sweep();
    });
}

} // namespace Engine
