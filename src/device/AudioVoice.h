#pragma once

#include "engine/object/Actions.h"

namespace Kestrom {

// Spoken messages: recorded by the phone's voice service, which gives each an id, and played by that. `complete` comes once, with success
// and two texts: of a start the player's id and a message, of a recording its id and a text, of an error its code and a message. A start
// or recording of which the phone tells nothing ends with an error, too. No word comes of a sound that is stopped, or gives way to another.
struct AudioVoice {
    using Complete = Sys::Action<bool, std::string, std::string>;

    static void InitFeesVoice(const std::string& appID, const std::string& appKey, const std::string& openID,
                              const std::string& serverInfo = "", int language = 0, const Complete& complete = {});
    static void StartRecorder();
    static bool StartRecorder2(); // whether it does
    static void StopRecorder(const Complete& complete = {});
    static void StartPlay(const std::string& fileID, const Complete& complete = {});
    static void StopPlay();

    static void ForgetCallers(); // scripts that end
};

} // namespace Kestrom
