#pragma once

#include <exception>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

namespace Engine {

// Work for the main thread, frame by frame: the one class behind every scheduler. Main thread only, but for `PostTask`.
class FrameTasks {
    struct Listener;

public:
    using Task = std::function<void()>;

    // Names a listener. False once that is removed or cleared away, so whoever has to outlast a `Clear` asks it and adds itself again.
    class Handle {
    public:
        explicit operator bool() const;

    private:
        friend class FrameTasks;
        std::weak_ptr<Listener> listener;
    };

    // Errors of listeners and tasks end that one call and go to the given function.
    explicit FrameTasks(void (*logError)(const std::exception&)) : logError(logError) {}

    Handle AddFrameListener(Task task); // called in every step; one added by a listener in the same step, unless that was the last
    void RemoveFrameListener(const Handle& handle); // never called again, even in this step; a false handle does nothing
    void PostTask(Task task);                       // any thread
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

    void CallListeners();
    void GatherTasks();
    void Call(const Task& task) const;

    void (*logError)(const std::exception&);
    std::vector<std::shared_ptr<Listener>> listeners;
    size_t nextListener = 0; // of the running step
    std::vector<Task> posted, delayed, executing;
    std::vector<Timed> timed;
    std::mutex lock; // of `posted`
};

// Tasks that any thread gives to the main thread; run at the beginning of each frame.
FrameTasks& MainThread();

} // namespace Engine
