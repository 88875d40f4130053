#pragma once

#include "script/State.h"

namespace Client {

// Reports script functions during which 8,000 or more calls are made within one frame. Scripts are slow while it watches.
struct LuaMonitor {
    static bool IsValid();
    static void Start(); // these two do nothing without scripts
    static void Stop();
    static void TraceHandler(const Script::CallEvent& event);
    static void Update(); // in each frame

    // Runs both monitors of scripts from the start of a game, if the stored switch "LuaProfiler" is on.
    static void FollowSwitch();
    static void OnGameStop();
};

} // namespace Client
