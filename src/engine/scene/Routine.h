#pragma once

#include "engine/object/Type.h"

#include <concepts>
#include <coroutine>
#include <exception>

namespace Engine {

// What a routine can wait for.
class WaitObject : public Sys::Object {
    ENGINE_TYPE(WaitObject, Sys::Object)

public:
    virtual bool KeepWaiting() = 0; // asked once a frame while somebody waits
};

// Work that ends in a later frame.
class AsyncOperation : public WaitObject {
    ENGINE_TYPE(AsyncOperation, WaitObject)

public:
    bool isDone = false;
    float progress = 0; // 0 to 1
    int priority = 0;
    bool KeepWaiting() override { return !isDone; }
};

class Condition;

// When a routine goes on.
struct Wait {
    enum Clock : uint8_t { Ended, Frames, GameTime, RealTime, Asked, DrawnFrames, ClockCount };

    double due = 0; // by that clock
    Clock clock = Frames;
    Condition* condition = nullptr; // for `Asked`
};

Wait NextFrame();
Wait Seconds(double seconds); // of game time
Wait RealSeconds(double seconds);
Wait EndOfFrame(); // after all drawing, before the picture is shown

// Work that waits: a coroutine. Started on a component or a scheduler, it owns what it holds by locals, so stopping it releases everything.
//     Routine Door::Open(float seconds) { co_await Seconds(seconds); Swing(); }
// It can wait for the above, for `Until(test)`, for a `Ref` to a `WaitObject` (an empty one means the next frame) and for another routine,
// which then runs inside this one and throws its error here. Parameters go by value; a lambda that is itself a routine captures nothing.
// g++ 12 destroys braced values inside a `co_await` statement twice: name a value with a destructor on the line before.
class Routine {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    Routine() = default;
    explicit Routine(Handle handle) : handle(handle) {}
    Routine(Routine&& other) noexcept : handle(std::exchange(other.handle, {})) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(handle, other.handle);
        return *this;
    }
    ~Routine() {
        if (handle) handle.destroy();
    }

    explicit operator bool() const { return static_cast<bool>(handle); }

private:
    friend class RoutineGroup;
    Handle handle;
};

// Refers to a started routine. When that has ended, the handle is false and can still be used.
struct RoutineHandle {
    uint32_t slot = 0, generation = 0;

    bool IsRunning() const;
    void Stop() const; // destroys its locals; a routine that stops itself ends at its next `co_await`
    explicit operator bool() const { return IsRunning(); }
};

// Routines that are stopped together, at the latest when the group is destroyed.
class RoutineGroup {
public:
    explicit RoutineGroup(const Object* context = nullptr) : context(context) {}
    RoutineGroup(const RoutineGroup&) = delete;
    RoutineGroup& operator=(const RoutineGroup&) = delete;
    ~RoutineGroup() { StopAll(); }

    RoutineHandle Start(Routine routine); // its first step runs inside the call
    void StopAll();

private:
    const Object* context; // named with errors
    std::vector<uint32_t> running;
};

// What the frame does with all routines, in the order in which they were started. Those that start meanwhile, or wait again, have their
// turn in the next pass.
struct Routines {
    static void Step();
    static void StepEndOfFrame();
};

// A question that is asked once a pass. Lives in the frame of the routine that waits for the answer.
class Condition {
public:
    bool IsOver() noexcept; // also when asking fails, which is then thrown in the routine

    bool await_ready() const noexcept { return false; }
    void await_suspend(Routine::Handle waiting);
    void await_resume() const;

protected:
    ~Condition() = default;

private:
    virtual bool IsMet() = 0;
    Routine::Handle routine;
};

// Resumes once the test is true: `co_await Until([&] { return isOpen; })`. Name lambdas that capture by value on the line before.
template <class F> class Until final : public Condition {
public:
    static_assert(std::is_reference_v<F> || std::is_trivially_destructible_v<F>, "name this function on the line before its co_await");
    explicit Until(F&& test) : test(std::forward<F>(test)) {}

private:
    bool IsMet() override { return test(); }
    F test;
};
template <class F> Until(F&&) -> Until<F>;

class UntilDone final : public Condition {
public:
    explicit UntilDone(Ref<WaitObject> object) : object(std::move(object)) {}
    void await_suspend(Routine::Handle routine);

private:
    bool IsMet() override { return !object->KeepWaiting(); }
    Ref<WaitObject> object;
};

struct Routine::promise_type {
    Wait wait;
    Handle caller; // the routine that waits for this one
    Handle callee; // the one that runs before this one goes on
    std::exception_ptr error;

    static void* operator new(size_t size);
    static void operator delete(void* frame, size_t size);

    Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { error = std::current_exception(); }

    std::suspend_always await_transform(const Wait& next) {
        wait = next;
        return {};
    }
    template <class F> Until<F>& await_transform(Until<F>&& condition) { return condition; }
    template <std::derived_from<WaitObject> T> UntilDone await_transform(const Ref<T>& object) { return UntilDone(object); }

    struct Call {
        Handle callee;
        bool await_ready() const noexcept { return !callee || callee.done(); }
        void await_suspend(Handle caller) const {
            callee.promise().caller = caller;
            caller.promise().callee = callee;
        }
        void await_resume() const {
            if (callee && callee.promise().error) std::rethrow_exception(callee.promise().error);
        }
    };
    Call await_transform(const Routine& routine) { return {routine.handle}; }
};

} // namespace Engine
