#pragma once

#include "engine/object/Listeners.h"

#include <exception>
#include <functional>
#include <mutex>
#include <vector>

namespace Engine {

// Work for the main thread, frame by frame: the class behind every scheduler. It is meant for scripts and for what happens only once; work
// of every frame has a step of its own (`Frame`). Main thread only, except `PostTask`.
class FrameTasks {
public:
    using Task = std::function<void()>;
    // Names a listener; false once that is removed, as by `Clear`.
    using Handle = Listeners<Task>::Handle;

    // Errors of listeners and tasks end that one call and go to the given function.
    explicit FrameTasks(void (*logError)(const std::exception&)) : logError(logError) {}

    Handle AddFrameListener(Task task) { return listeners.Add(std::move(task)); } // called in every step
    void RemoveFrameListener(const Handle& handle) { handle.Remove(); }
    void PostTask(Task task); // any thread
    void Delay(Task task);
    void Delay(Task task, float seconds); // of real time

    // Calls the listeners, then the posted, the delayed and the due tasks, each as added. What a task adds runs in the next step.
    void Step();
    void Clear(); // drops all, also the rest of a running step

private:
    struct Timed {
        double due;
        Task task;
    };

    void GatherTasks();
    void Call(const Task& task) const;

    void (*logError)(const std::exception&);
    Listeners<Task> listeners;
    std::vector<Task> posted, delayed, executing;
    std::vector<Timed> timed;
    std::mutex lock; // of `posted`
};

// Tasks that any thread gives to the main thread; run at the beginning of each frame.
FrameTasks& MainThread();
// Tasks about new things, which run once scripts have put these in their places, and before the frame is drawn.
FrameTasks& BeforeDrawing();

} // namespace Engine
