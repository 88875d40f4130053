#pragma once

#include "core/Scheduler.h"

namespace Kestrom {

// Calls a task once, after the given game time. It runs on the scheduler, so nobody needs to hold it. Clearing the scheduler stops it.
class DelayTimer : public Sys::Object {
    ENGINE_TYPE(DelayTimer, Sys::Object)

public:
    static Ref<DelayTimer> Delay(float seconds, Scheduler::Task task);
    void Dispose() { Scheduler::RemoveFrameListener(frames); }

    float GetLeftTime() const { return leftTime; }

protected:
    void Start(float seconds, Scheduler::Task toCall);
    virtual float GetSpeed() const { return 1; }
    virtual void OnCalled() { Dispose(); }

    float leftTime = 0;

private:
    void Step();

    Scheduler::Task task;
    Scheduler::Handle frames;
};

// Calls its task repeatedly, once a frame at most.
class RepeatedTimer : public DelayTimer {
    ENGINE_TYPE(RepeatedTimer, DelayTimer)

public:
    float speed = 1;

    static Ref<RepeatedTimer> Repeat(float interval, Scheduler::Task task) { return Repeat(interval, interval, std::move(task)); }
    static Ref<RepeatedTimer> Repeat(float delay, float interval, Scheduler::Task task);

    float GetRepeatTime() const { return repeatTime; }

private:
    float GetSpeed() const override { return speed; }
    void OnCalled() override { leftTime = repeatTime; }

    float repeatTime = 0;
};

} // namespace Kestrom
