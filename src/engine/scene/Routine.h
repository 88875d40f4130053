#pragma once

#include "engine/object/Object.h"

#include <coroutine>
#include <exception>
#include <functional>

namespace Engine {

// What a routine can wait for.
class WaitObject : public Sys::Object {
    ENGINE_TYPE(WaitObject, Sys::Object)

public:
    virtual bool KeepWaiting() = 0;
};

// Work that ends in a later frame.
class AsyncOperation : public WaitObject {
    ENGINE_TYPE(AsyncOperation, WaitObject)

public:
    bool isDone = false;
    float progress = 0;  // 0 to 1
    int priority = 0;
    bool KeepWaiting() override { return !isDone; }
};

// Work that waits: a coroutine. Started on a component or a scheduler, it owns what it holds by locals, so stopping it releases everything.
//     Routine Door::Open(float seconds) { co_await Seconds(seconds); Swing(); }
// Take parameters by value. Name a value with a destructor on the line before its `co_await`: g++ 12 would destroy it twice.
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
    ~Routine();

private:
    friend class RoutineHost;
    Handle handle;
};

// Names a started routine. Stays good, and false, after its end.
struct RoutineHandle {
    uint32_t slot = 0, generation = 0;
    bool IsRunning() const;
    explicit operator bool() const { return IsRunning(); }
};

}  // namespace Engine
