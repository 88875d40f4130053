#pragma once

#include "engine/object/Actions.h"

namespace Kestrom {

// How the phone is connected to the network: a number and a text from the SDK layer.
struct NetWorkState {
    using Listener = Sys::Action<int, std::string>;
    static void SetNetWorkStateListener(const Listener& listener = {}); // called at once, then at every change; there is one
    static void ForgetListener();                                       // for scripts that end
};

} // namespace Kestrom
