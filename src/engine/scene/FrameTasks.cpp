/*
 * Collects calls to be made later and makes them in `Step`. Posted, delayed and timed tasks wait
 * in lists of their own until `GatherTasks` moves them into `executing`, from which `Step` runs
 * them one by one. A task added meanwhile goes to a waiting list, so it cannot prolong the running
 * step. Only `posted` is shared between threads, and only it is locked.
 */
#include "engine/scene/FrameTasks.h"

#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"

#include <algorithm>
#include <iterator>

namespace Engine {

void FrameTasks::PostTask(Task task) {
    const std::scoped_lock guard(lock);
    posted.push_back(std::move(task));
}

void FrameTasks::Delay(Task task) { delayed.push_back(std::move(task)); }

void FrameTasks::Delay(Task task, float seconds) { timed.push_back({Time::GetRealtimeSinceStartup() + seconds, std::move(task)}); }

void FrameTasks::Step() {
    listeners.ForEach([this](const Task& task) { Call(task); });
    GatherTasks();
    // Taken out before the call, so a task outlives a `Clear` that it makes itself. That empties
    // `executing`, and the size, read anew each time, ends the loop.
    for (size_t i = 0; i < executing.size(); ++i) Call(std::exchange(executing[i], {}));
    executing.clear();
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
    // Needs the same `now` as the loop above: a later one could erase tasks that have not been
    // moved to `executing`.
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
    // Destroyed when all lists are empty, as what a task holds may add new ones.
    std::vector<Task> tasks[] = {std::exchange(delayed, {}), std::exchange(executing, {}), {}};
    const auto lateTasks = std::exchange(timed, {});
    {
        const std::scoped_lock guard(lock);
        tasks[2].swap(posted);
    }
    listeners.Clear();
}

static void LogError(const std::exception& error) { Debug::LogError(std::string("[MainThread]task, ") + error.what()); }

FrameTasks& MainThread() {
    static FrameTasks tasks(&LogError);
    return tasks;
}

FrameTasks& BeforeDrawing() {
    static FrameTasks tasks(&LogError);
    return tasks;
}

} // namespace Engine
