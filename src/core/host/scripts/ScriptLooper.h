#pragma once

#include "engine/scene/ScriptBehaviour.h"
#include "script/Function.h"

namespace Client {

// Calls the scripts in every frame: their beats, then `GameUpdate` and `GameLateUpdate`. The script host adds it to the client root's
// object. An error ends its phase of the frame; the next one is normal again.
class ScriptLooper : public ScriptBehaviour {
    ENGINE_TYPE(ScriptLooper, ScriptBehaviour)

private:
    Script::Function gameUpdate, gameLateUpdate;

    void OnStart() override;
    void OnPhysicsStep() override;
    void OnFrame() override;
    void OnLateFrame() override;
};

} // namespace Client
