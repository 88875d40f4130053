#include "engine/scene/FrameTasks.h"

#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"

#include <algorithm>
#include <iterator>

namespace Engine {

struct FrameTasks::Listener {
    Task task;
    bool isListening = true;
};

FrameTasks::Handle::operator bool() const {
    const auto named = listener.lock();
    return named && named->isListening;
}

FrameTasks::Handle FrameTasks::AddFrameListener(Task task) {
    listeners.push_back(std::make_shared<Listener>(Listener{std::move(task)}));
    Handle handle;
    handle.listener = listeners.back();
    return handle;
}

void FrameTasks::RemoveFrameListener(const Handle& handle) {
    const auto place = std::ranges::find(listeners, handle.listener.lock());
    if (place == listeners.end()) return;
    const auto removed = *place; // goes last, as its destructor may come here again
    removed->isListening = false;
    if (place < listeners.begin() + static_cast<ptrdiff_t>(nextListener)) --nextListener;
    listeners.erase(place);
}

void FrameTasks::PostTask(Task task) {
    const std::scoped_lock guard(lock);
    posted.push_back(std::move(task));
}

void FrameTasks::Delay(Task task) { delayed.push_back(std::move(task)); }

void FrameTasks::Delay(Task task, float seconds) { timed.push_back({Time::GetRealtimeSinceStartup() + seconds, std::move(task)}); }

void FrameTasks::Step() {
    CallListeners();
    GatherTasks();
    for (size_t i = 0; i < executing.size(); ++i) Call(std::exchange(executing[i], {}));
    executing.clear();
}

void FrameTasks::CallListeners() {
    bool isLast = listeners.empty();
    for (nextListener = 0; !isLast && nextListener < listeners.size();) {
        const auto listener = listeners[nextListener++];
        isLast = nextListener == listeners.size();
        Call(listener->task);
    }
    nextListener = 0;
}

void FrameTasks::GatherTasks() {
    {
        const std::scoped_lock guard(lock);
        executing.swap(posted);
    }
    std::ranges::move(delayed, std::back_inserter(executing));
    delayed.clear();
    if (timed.empty()) return;

    const double now = Time::GetRealtimeSinceStartup();
    for (Timed& task : timed)
        if (task.due <= now) executing.push_back(std::move(task.task));
    std::erase_if(timed, [now](const Timed& task) { return task.due <= now; });
}

void FrameTasks::Call(const Task& task) const {
    try {
        task();
    } catch (const std::exception& error) {
        logError(error);
    }
}

void FrameTasks::Clear() {
    // Destroyed at the end, as what a task holds may come here again.
    std::vector<Task> tasks[] = {std::exchange(delayed, {}), std::exchange(executing, {}), {}};
    const auto lateTasks = std::exchange(timed, {});
    const auto removed = std::exchange(listeners, {});
    for (const auto& listener : removed) listener->isListening = false;
    nextListener = 0;

    const std::scoped_lock guard(lock);
    tasks[2].swap(posted);
}

FrameTasks& MainThread() {
    static FrameTasks tasks([](const std::exception& error) { Debug::LogError(std::string("[MainThread]task, ") + error.what()); });
    return tasks;
}

} // namespace Engine
