/*
 * Runs reading work on threads, or on the caller's thread when the result is needed before a
 * thread has begun. A task leaves the sorted queue under the one lock, so either a thread or
 * `Finish` runs it, and the lock is released while it reads. Results that still exist count
 * against a limit, which keeps the threads from filling memory faster than it is used up.
 */
#include "engine/content/Reading.h"

#include <condition_variable>
#include <map>
#include <mutex>
#include <thread>
#include <vector>

namespace Engine {

// The queue and its threads. The lock also guards the private members of all tasks.
struct ReadTask::Threads {
    using Order = std::pair<int, uint64_t>;
    static constexpr size_t count = 2;
    static constexpr size_t maximumAhead = 64 << 20; // bytes that may lie ready until the main thread has taken some

    std::mutex lock;
    std::condition_variable changed;
    std::map<Order, std::weak_ptr<ReadTask>> waiting;
    std::vector<std::thread> running;
    uint64_t lastNumber = 0;
    size_t ahead = 0;
    bool isStopping = false;

    ~Threads() { Stop(); }

    // The map gives out its smallest key first, hence the minus: priority 2 with number 7 gives
    // {-2, 7} and comes before {0, 3}.
    static Order OrderOf(const ReadTask& task) { return {-task.priority, task.number}; }

    void Work() {
        std::unique_lock guard(lock);
        while (true) {
            changed.wait(guard, [&] { return isStopping || (!waiting.empty() && ahead < maximumAhead); });
            if (isStopping) return;
            // Null if the last owner is gone and the destructor still waits for the lock to remove
            // the entry.
            std::shared_ptr<ReadTask> task = waiting.extract(waiting.begin()).mapped().lock();
            if (!task) continue;
            Run(*task, guard);
            // The destructor gives this back; work done in `Finish` isn't counted.
            ahead += task->ahead = task->size;
            guard.unlock();
            // The destructor takes the lock itself, so it must not run while this thread holds it.
            task = nullptr; // maybe its last owner
            guard.lock();
        }
    }

    void Run(ReadTask& task, std::unique_lock<std::mutex>& guard) {
        task.stage = Running;
        guard.unlock();
        task.Read();
        guard.lock();
        task.stage = Done;
        changed.notify_all();
    }

    // Tasks being read are completed first; waiting ones stay, and `Finish` can still read them.
    void Stop() {
        {
            std::lock_guard guard(lock);
            isStopping = true;
        }
        changed.notify_all();
        for (std::thread& thread : running) thread.join();
        running.clear();
        isStopping = false;
    }
};
ReadTask::Threads ReadTask::threads;

void ReadTask::StartThreads() {
    while (threads.running.size() < Threads::count) threads.running.emplace_back([] { threads.Work(); });
}

void ReadTask::StopThreads() { threads.Stop(); }

void ReadTask::Start(const std::shared_ptr<ReadTask>& task, int priority) {
    if (threads.running.empty()) return;
    std::lock_guard guard(threads.lock);
    task->priority = priority;
    task->number = ++threads.lastNumber;
    threads.waiting.emplace(Threads::OrderOf(*task), task);
    threads.changed.notify_all();
}

ReadTask::~ReadTask() {
    std::lock_guard guard(threads.lock);
    threads.waiting.erase(Threads::OrderOf(*this));
    threads.ahead -= ahead;
    if (ahead) threads.changed.notify_all();
}

void ReadTask::SetPriority(int newPriority) {
    std::lock_guard guard(threads.lock);
    // The key contains the priority, so the entry has to leave the map before that changes. There
    // is none if the task was taken already.
    auto entry = threads.waiting.extract(Threads::OrderOf(*this));
    priority = newPriority;
    if (!entry) return;
    entry.key() = Threads::OrderOf(*this);
    threads.waiting.insert(std::move(entry));
}

bool ReadTask::IsReady() const {
    std::lock_guard guard(threads.lock);
    return stage == Done || threads.running.empty();
}

void ReadTask::Finish() {
    std::unique_lock guard(threads.lock);
    if (stage == Waiting) {
        threads.waiting.erase(Threads::OrderOf(*this));
        threads.Run(*this, guard);
    }
    // Passes at once after the work above, else waits for the thread that has the task.
    threads.changed.wait(guard, [&] { return stage == Done; });
}

} // namespace Engine
