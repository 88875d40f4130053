#pragma once

#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <utility>

namespace Engine {

// Something that the content threads read for the main thread. There are two of them, as reading waits for the disk; they take what has the
// highest priority, then what was started first. Without them the work is done when the result is taken.
class ReadTask {
public:
    static void StartThreads();
    static void StopThreads();

    virtual ~ReadTask();
    ReadTask(const ReadTask&) = delete;

    void SetPriority(int priority);
    bool IsReady() const; // nobody will have to wait for the result

protected:
    explicit ReadTask(size_t size) : size(size) {}
    static void Start(const std::shared_ptr<ReadTask>& task, int priority);
    void Finish(); // does the work here if no thread has begun

private:
    enum Stage { Waiting, Running, Done };
    struct Threads;
    static Threads threads;

    Stage stage = Waiting;
    int priority = 0;
    uint64_t number = 0; // in the order of starting
    size_t size;         // of the result in memory
    size_t ahead = 0;    // the same, from when a thread has read it

    virtual void Read() = 0; // any thread
};

template <class T> class Reading final : public ReadTask {
public:
    // `size` = bytes that the result will take.
    static std::shared_ptr<Reading> Start(int priority, size_t size, std::function<T()> read) {
        std::shared_ptr<Reading> task(new Reading(size, std::move(read)));
        ReadTask::Start(task, priority);
        return task;
    }
    // Returns the result, and can be called only once. Raises what reading has raised.
    T Take() {
        Finish();
        if (error) std::rethrow_exception(error);
        return std::move(result);
    }

private:
    std::function<T()> read;
    T result;
    std::exception_ptr error;

    Reading(size_t size, std::function<T()> read) : ReadTask(size), read(std::move(read)) {}
    void Read() override {
        try {
            result = read();
        } catch (...) {
            error = std::current_exception();
        }
    }
};

} // namespace Engine
