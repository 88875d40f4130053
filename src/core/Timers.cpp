/*
 * Timers count down in a frame listener of the `Scheduler`; at zero the task runs, then `OnCalled`
 * ends the timer or sets it anew.
 */
#include "core/Timers.h"

#include "core/log/LogSystem.h"
#include "engine/platform/Time.h"

namespace Kestrom {

ENGINE_DESCRIBE(DelayTimer) {}
ENGINE_DESCRIBE(RepeatedTimer) {}

Ref<DelayTimer> DelayTimer::Delay(float seconds, Scheduler::Task task) {
    Ref<DelayTimer> timer = New<DelayTimer>();
    timer->Start(seconds, std::move(task));
    return timer;
}

Ref<RepeatedTimer> RepeatedTimer::Repeat(float delay, float interval, Scheduler::Task task) {
    Ref<RepeatedTimer> timer = New<RepeatedTimer>();
    timer->repeatTime = interval;
    timer->Start(delay, std::move(task));
    return timer;
}

void DelayTimer::Start(float seconds, Scheduler::Task toCall) {
    leftTime = seconds;
    task = std::move(toCall);
    // The listener holds a reference to the timer, which keeps it alive until the listener is
    // removed.
    frames = Scheduler::AddFrameListener([timer = Ref<DelayTimer>(this)] { timer->Step(); });
}

void DelayTimer::Step() {
    leftTime -= Time::GetDeltaTime() * GetSpeed();
    if (!(leftTime <= 0)) return;
    try {
        task();
    } catch (const std::exception& error) {
        LogSystem::GetLogger(GetType().name).LogError(error);
    }
    // Reached after an error too, so a failing task doesn't run again in each frame. A repeated
    // timer drops any overshoot: at -0.2 with an interval of 1 it restarts from 1, not 0.8.
    OnCalled();
}

} // namespace Kestrom
