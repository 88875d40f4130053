#pragma once

#include "script/State.h"

namespace Client {

struct LuaBinder {
    // Adds all types of the module tree to a new script state.
    static void Bind(Script::State& state);
};

} // namespace Client
