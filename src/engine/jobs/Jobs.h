#pragma once

#include <algorithm>
#include <atomic>
#include <exception>
#include <memory>
#include <new>
#include <utility>

namespace Engine {

// Elements that several threads work through, some at a time.
class Job {
public:
    Job(int count, int batch) : count(count), batch(std::max(batch, 1)), left(std::max(count, 0)) {}
    virtual ~Job() = default;
    Job(const Job&) = delete;

    bool HasWorkForTwo() const { return next.load(std::memory_order_relaxed) + batch < count; }
    bool IsCompleted() const { return left.load(std::memory_order_acquire) == 0; }
    void Help(); // works until all elements are taken
    void Complete();

private:
    const int count, batch;
    std::atomic<int64_t> next = 0; // the first element that nobody has taken
    std::atomic<int> left;         // elements that are not done
    std::atomic<bool> hasFailed = false;
    std::exception_ptr error;

    virtual void Run(int from, int to) = 0;
};

// Each kind of job keeps the memory of the last one that ended for the next: one that starts in every frame allocates nothing.
template <class T> struct JobMemory {
    using value_type = T;

    JobMemory() = default;
    template <class U> JobMemory(const JobMemory<U>&) {}
    T* allocate(size_t) {
        void* kept = spare.exchange(nullptr);
        return static_cast<T*>(kept ? kept : ::operator new(sizeof(T)));
    }
    void deallocate(T* memory, size_t) { ::operator delete(spare.exchange(memory)); }
    bool operator==(const JobMemory&) const = default;

private:
    static inline std::atomic<void*> spare = nullptr;
};

// What `ParallelFor` has started. A default handle is complete.
class JobHandle {
public:
    JobHandle() = default;
    explicit JobHandle(std::shared_ptr<Job> job) : job(std::move(job)) {}

    bool IsCompleted() const { return !job || job->IsCompleted(); } // never blocks
    // Helps, then waits. Must be called before any of the job's arrays is touched or freed. Raises the first error of the body.
    void Complete() {
        if (const auto started = std::exchange(job, nullptr)) started->Complete();
    }

private:
    std::shared_ptr<Job> job;
};

struct Jobs {
    // Starts to call body(i) for 0 to count - 1, `batch` elements at a time. The body is copied, writes only element i, touches no object.
    // The gain lies in not waiting: start at the end of a frame, complete in the next.
    template <class F> static JobHandle ParallelFor(int count, int batch, F body) {
        struct Loop final : Job {
            F body;
            Loop(int count, int batch, F&& body) : Job(count, batch), body(std::move(body)) {}
            void Run(int from, int to) override {
                for (int i = from; i < to; ++i) body(i);
            }
        };
        auto job = std::allocate_shared<Loop>(JobMemory<Loop>(), count, batch, std::move(body));
        Start(job);
        return JobHandle(std::move(job));
    }

    // The default is one less than there are cores. Without workers all is done inside `ParallelFor`, in order: for exact tests.
    static void SetWorkers(int count);

private:
    static void Start(const std::shared_ptr<Job>& job);
};

} // namespace Engine
