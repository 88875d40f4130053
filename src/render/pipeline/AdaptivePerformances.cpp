/*
 * Measures frame rate and frame times once per `Step` and hands them to everything in
 * `adaptiveList`. Between `Initialize` and `Dispose` it is also registered with `Executers`,
 * through which the dynamic resolution gets its turn at the beginning of a monitor's rendering.
 */
#include "render/pipeline/AdaptivePerformances.h"

#include "engine/graphics/pipeline/FrameTiming.h"
#include "engine/platform/Time.h"
#include "render/pipeline/Executers.h"

namespace SrpEngine {

ENGINE_DESCRIBE(AdaptivePerformances) {}

void AdaptivePerformances::Initialize() {
    // A repeated call must not reset the scale or register again. `Dispose` clears the flag, so a
    // new start is possible.
    if (std::exchange(isInitialized, true)) return;
    dynamicResoluction = {};
    Executers::Instance().AddExecuter(*this);
}

void AdaptivePerformances::Dispose() {
    isInitialized = false;
    Executers::Instance().RemoveExectuter(*this);
}

void AdaptivePerformances::Step() {
    const float deltaTime = Time::GetDeltaTime();
    ++frameCount;
    secondPassed += deltaTime;
    totalTimePassed += deltaTime;
    // The sum usually overshoots a second, hence the division: 61 frames in 1.01 seconds give 60.
    if (secondPassed >= 1) {
        fps = Maths::ToInt(static_cast<float>(frameCount) / secondPassed);
        frameCount = 0;
        secondPassed = 0;
    }
    FrameTiming latest;
    FrameTimingManager::Capture();
    FrameTimingManager::GetLatestTimings({&latest, 1});
    cpuFrameTime = static_cast<float>(latest.cpuFrameTime);
    gpuFrameTime = static_cast<float>(latest.gpuFrameTime);
    for (IAdaptivePerformance* adaptive : adaptiveList) adaptive->Update(totalTimePassed, deltaTime, fps, cpuFrameTime, gpuFrameTime);
}

void AdaptivePerformances::Execute(ProcessStep step, PipelineContext& pipelineContext) {
    if (step == ProcessStep::MonitorRenderBegin) dynamicResoluction.Execute(pipelineContext);
}

} // namespace SrpEngine
