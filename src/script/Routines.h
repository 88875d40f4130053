#pragma once

#include "script/Function.h"

namespace Script {

// The condition that a script's routine waits for.
struct Waiting {
    enum class For { End, NextFrame, Seconds, Object, Test }; // End: it is over

    For what = For::End;
    float seconds = 0;
    Engine::Ref<Sys::Object> object;
    Function test; // waits until it returns true
};

// A script function that may call `Wait`. It ends with this object.
class ScriptRoutine {
public:
    explicit ScriptRoutine(Reference coroutine, int arguments) : coroutine(std::move(coroutine)), arguments(arguments) {}
    Waiting Resume();                                          // raises `ScriptError`, and is over then
    [[noreturn]] void Raise(const std::string& message) const; // raises the error at the place where the routine waits

private:
    Reference coroutine;
    int arguments; // that wait on its stack for the first call
};

// Lets native routines resume those of scripts, so that all routines have one order and end alike.
class RoutineHost {
public:
    virtual ~RoutineHost() = default;
    virtual Engine::Ref<Sys::Object> Start(ScriptRoutine routine) = 0; // runs the first step; returns the argument for `Stop`
    virtual void Stop(Sys::Object& routine) = 0;
};

} // namespace Script
