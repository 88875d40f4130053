#pragma once

#include "core/Scheduler.h"

namespace Kestrom {

// Calls a task once, when so much game time has gone by. It runs on the scheduler, so nobody has to hold it; clearing that one stops it.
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

// Calls its task again and again, once a frame at most.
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
