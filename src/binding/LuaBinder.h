#pragma once

#include "script/State.h"

namespace Client {

struct LuaBinder {
    // Gives a new state all types of the module tree. Those that are not built yet are left out, and logged by a development build.
    static void Bind(Script::State& state);
};

} // namespace Client
