#pragma once

#include "script/State.h"

namespace Client {

// For whoever wants to see scripts in the profiler. After `LuaBinder::Bind` it gives them `ScriptProfile.AddProfileBeginSample(name)` and
// `AddProfileEndSample()`.
struct ScriptReRegister {
    static void Register(Script::State& state);
};

} // namespace Client
