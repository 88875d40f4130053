#pragma once

#include "script/State.h"

namespace Client {

// Shows scripts in the profiler. Called after `LuaBinder::Bind`, it adds `ScriptProfile.AddProfileBeginSample(name)` and
// `AddProfileEndSample()`.
struct ScriptReRegister {
    static void Register(Script::State& state);
};

} // namespace Client
