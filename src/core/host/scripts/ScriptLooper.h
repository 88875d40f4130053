#pragma once

#include "core/LateTurn.h"
#include "engine/scene/ScriptBehaviour.h"
#include "script/Function.h"

namespace Client {

// Calls the scripts in every frame: their beats, then `GameUpdate` and `GameLateUpdate`. The script host adds it to the client root's
// object. An error ends its phase of the frame; the next one is normal again.
class ScriptLooper : public ScriptBehaviour {
    ENGINE_TYPE(ScriptLooper, ScriptBehaviour)

public:
    static constexpr int lateTurn = LateTurn::Scripts;

private:
    // One of the functions that scripts may have, and its last error that was reported.
    struct Beat {
        Script::Function function;
        std::string error;
        double toldAt = 0;
        int count = 0; // of the same error since then

        void Call();
    };
    Beat gameUpdate, gameLateUpdate;

    void FindFunctions();
    void OnStart() override;
    void OnPhysicsStep() override;
    void OnFrame() override;
    void OnLateFrame() override;
};

} // namespace Client
