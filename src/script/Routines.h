#pragma once

#include "script/Function.h"

namespace Script {

// What a script's routine waits for.
struct Waiting {
    enum class For { End, NextFrame, Seconds, Object, Test }; // End: it is over

    For what = For::End;
    float seconds = 0;
    Engine::Ref<Sys::Object> object;
    Function test; // until it gives true
};

// A script's function that may call `Wait`. Letting go of it ends it.
class ScriptRoutine {
public:
    explicit ScriptRoutine(Reference coroutine, int arguments) : coroutine(std::move(coroutine)), arguments(arguments) {}
    Waiting Resume();                                          // raises `ScriptError`, and is over then
    [[noreturn]] void Raise(const std::string& message) const; // as an error of the place where it waits

private:
    Reference coroutine;
    int arguments; // that wait on its stack for the first call
};

// Lets native routines resume those of scripts, so that order and end are those of all routines.
class RoutineHost {
public:
    virtual ~RoutineHost() = default;
    virtual Engine::Ref<Sys::Object> Start(ScriptRoutine routine) = 0; // runs the first step; gives what `Stop` takes
    virtual void Stop(Sys::Object& routine) = 0;
};

} // namespace Script
