#pragma once

#include "engine/object/Actions.h"

namespace Kestrom {

// Spoken messages. The phone's voice service records them, gives each an id, and plays them by it. `complete` is called once, with success
// and two texts: for a start the player's id and a message, for a recording its id and text, for an error its code and message. A start or
// recording without any answer ends with an error, too. Sounds that are stopped or replaced by another never call it.
struct AudioVoice {
    using Complete = Sys::Action<bool, std::string, std::string>;

    static void InitFeesVoice(const std::string& appID, const std::string& appKey, const std::string& openID,
                              const std::string& serverInfo = "", int language = 0, const Complete& complete = {});
    static void StartRecorder();
    static bool StartRecorder2(); // whether it has started
    static void StopRecorder(const Complete& complete = {});
    static void StartPlay(const std::string& fileID, const Complete& complete = {});
    static void StopPlay();

    static void ForgetCallers(); // for scripts that end
};

} // namespace Kestrom
