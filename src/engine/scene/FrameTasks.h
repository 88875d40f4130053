#pragma once

#include "engine/scene/Routine.h"

#include <deque>
#include <functional>
#include <list>
#include <mutex>
#include <vector>

namespace Engine {

// Work for the main thread, frame by frame: the one class behind every scheduler. Main thread only, but for `PostTask`.
class FrameTasks {
public:
    using Task = std::function<void()>;

    // Names a listener. False once that is removed or cleared away; a false handle does nothing.
    class Handle {
    public:
        explicit operator bool() const;

    private:
        friend class FrameTasks;
        std::weak_ptr<void> listener;
    };

    explicit FrameTasks(std::string name) : name(std::move(name)) {}

    Handle AddFrameListener(Task task);      // called in every step; one added by a listener is reached in the same step, unless that was the last
    void Remove(const Handle& handle);       // it is never called again, even if the one before it removes it
    void PostTask(Task task);                // any thread
    void Delay(Task task);                   // in the next task pass
    void Delay(Task task, float seconds);    // in the first task pass in which so much real time has gone by
    void Step();                             // listeners; then posted, delayed and due tasks, as added. Errors are logged, the rest goes on
    void Clear();                            // drops all, also the rest of a running step

    // Takes the place of the log line for an error in a listener or task.
    std::function<void(const std::exception&)> onError;

private:
    struct Listener {
        Task task;
        bool isRemoved = false;
    };
    struct Timed {
        double due;
        Task task;
    };
    std::string name;
    std::list<std::shared_ptr<Listener>> listeners;
    std::vector<Task> posted, next, executing;
    std::vector<Timed> timed;
    std::mutex lock;  // of `posted`
    size_t clears = 0;

    void Call(const Task& task);
};

// Tasks that any thread gives to the main thread; run at the beginning of each frame.
FrameTasks& MainThread();

}  // namespace Engine
