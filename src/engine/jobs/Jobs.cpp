#include "engine/jobs/Jobs.h"

#include <condition_variable>
#include <mutex>
#include <thread>
#include <vector>

namespace Engine {

void Job::Help() {
    while (true) {
        const int64_t from = next.fetch_add(batch, std::memory_order_relaxed);
        if (from >= count) return;
        const int first = static_cast<int>(from), end = first + std::min(batch, count - first);
        try {
            Run(first, end);
        } catch (...) {
            if (!hasFailed.exchange(true)) error = std::current_exception();
        }
        if (left.fetch_sub(end - first, std::memory_order_acq_rel) == end - first) left.notify_all();
    }
}

void Job::Complete() {
    Help();
    for (int now; (now = left.load(std::memory_order_acquire)) != 0;) left.wait(now, std::memory_order_acquire);
    if (error) std::rethrow_exception(error);
}

namespace {

class Workers {
public:
    Workers() { Employ(static_cast<int>(std::thread::hardware_concurrency()) - 1); }
    ~Workers() { Dismiss(); }

    void Employ(int count) {
        isClosing = false;
        for (int i = 0; i < count; ++i) threads.emplace_back([this] { Work(); });
    }
    // The threads finish all jobs that have been started.
    void Dismiss() {
        {
            const std::scoped_lock guard(lock);
            isClosing = true;
        }
        wake.notify_all();
        for (std::thread& thread : threads) thread.join();
        threads.clear();
    }

    void Start(const std::shared_ptr<Job>& job) {
        if (job->IsCompleted()) return; // it has no elements
        if (threads.empty()) return job->Help();
        {
            const std::scoped_lock guard(lock);
            waiting.push_back(job);
        }
        wake.notify_one();
    }

private:
    std::vector<std::thread> threads;
    std::mutex lock; // of the rest
    std::condition_variable wake;
    std::vector<std::shared_ptr<Job>> waiting; // have elements that nobody has taken, the oldest first
    bool isClosing = false;

    void Work() {
        std::unique_lock guard(lock);
        while (true) {
            wake.wait(guard, [this] { return isClosing || !waiting.empty(); });
            if (waiting.empty()) return;
            std::shared_ptr<Job> job = waiting.front();
            if (job->HasWorkForTwo()) wake.notify_one(); // one wakes the next, which costs the starting thread less than waking all
            guard.unlock();
            job->Help();
            guard.lock();
            std::erase(waiting, job);
            guard.unlock();
            job.reset(); // may end the body, which may take long or start jobs itself
            guard.lock();
        }
    }
};

Workers& Pool() {
    static Workers workers;
    return workers;
}

} // namespace

void Jobs::SetWorkers(int count) {
    Pool().Dismiss();
    Pool().Employ(count);
}

void Jobs::Start(const std::shared_ptr<Job>& job) { Pool().Start(job); }

} // namespace Engine
