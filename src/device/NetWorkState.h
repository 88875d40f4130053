#pragma once

#include "engine/object/Actions.h"

namespace Kestrom {

// How the phone reaches the network: a number and a text of the SDK layer.
struct NetWorkState {
    using Listener = Sys::Action<int, std::string>;
    static void SetNetWorkStateListener(const Listener& listener = {}); // called at once, then at every change; there is one
    static void ForgetListener(); // of scripts that end
};

} // namespace Kestrom
