#pragma once

#include "script/State.h"

namespace Client {

struct LuaBinder {
    // Gives a new state all types of the module tree.
    static void Bind(Script::State& state);
};

} // namespace Client
