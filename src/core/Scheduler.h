#pragma once

#include "core/BehaviourSingleton.h"
#include "engine/scene/FrameTasks.h"

namespace Kestrom {

// A scheduler for code that isn't in components: frame listeners, tasks and routines. `T` has a static `LogError(const std::exception&)`
// for errors of listeners and tasks.
template <class T> class SceneScheduler : public BehaviourSingleton<T> {
public:
    using Task = FrameTasks::Task;
    using Handle = FrameTasks::Handle;

    // These work as in `FrameTasks`. Tasks that are added before the component exists wait for it.
    static Handle AddFrameListener(Task task) { return Tasks().AddFrameListener(std::move(task)); }
    static void RemoveFrameListener(const Handle& handle) { Tasks().RemoveFrameListener(handle); }
    static void PostTask(Task task) { Tasks().PostTask(std::move(task)); } // any thread
    static void Delay(Task task) { Tasks().Delay(std::move(task)); }
    static void Delay(Task task, float seconds) { Tasks().Delay(std::move(task), seconds); }
    static void Clear() { Tasks().Clear(); } // leaves routines alone

    static RoutineHandle RunRoutine(Routine routine) { return T::Instance().StartRoutine(std::move(routine)); }
    static void StopRoutine(RoutineHandle handle) { handle.Stop(); }

    static std::string ObjectName() { return "Scheduler"; }

private:
    // This is in a function because others may add tasks before `main`.
    static FrameTasks& Tasks() {
        static FrameTasks tasks(&T::LogError);
        return tasks;
    }
    void OnFrame() final { Tasks().Step(); }
    void OnDestroy() final { Clear(); }
};

class Scheduler : public SceneScheduler<Scheduler> {
    ENGINE_TYPE(Scheduler, ScriptBehaviour)

public:
    static void LogError(const std::exception& error);
};

} // namespace Kestrom
