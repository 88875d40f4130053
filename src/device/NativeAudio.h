#pragma once

#include "engine/object/Actions.h"

// The phone's own player and recorder, apart from the game's sounds. Each answers only the caller who started it last.

namespace Kestrom {

struct AudioPlayer {
    static void Play(const std::string& uri, const Sys::Action<>& complete = {});
    static void Stop();
    static void ForgetCaller(); // for scripts that end
};

struct AudioRecorder {
    using Complete = Sys::Action<bool, int, std::string>; // success, an error's number, a message

    static bool Start(const Complete& complete = {}); // whether it has started
    static std::string Stop();                        // what was recorded
    static bool StartRecorder(const Complete& complete = {});
    static void StopRecorder();
    static void ForgetCaller();
};

} // namespace Kestrom
