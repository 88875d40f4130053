#include "core/host/scripts/ScriptLooper.h"

#include "engine/platform/Time.h"
#include "engine/scene/SceneObject.h"
#include "script/State.h"

namespace Client {

using Script::State;

ENGINE_DESCRIBE(ScriptLooper) { type.OnePerObject(); }

void ScriptLooper::OnStart() {
    for (const char* beat : {"UpdateBeat", "LateUpdateBeat", "FixedUpdateBeat"}) {
        if (State::Main()->FindTable(beat)) continue;
        DestroyNow(this);
        throw Script::ScriptError(std::string("Lua table ") + beat + " not exists");
    }
    gameUpdate = State::Main()->Find("GameUpdate");
    gameLateUpdate = State::Main()->Find("GameLateUpdate");
}

void ScriptLooper::OnPhysicsStep() { State::Main()->FixedUpdate(Time::GetDeltaTime()); }

void ScriptLooper::OnFrame() {
    State::Main()->Update(Time::GetDeltaTime(), Time::GetUnscaledDeltaTime());
    State::Main()->Collect();
    gameUpdate.Call();
}

void ScriptLooper::OnLateFrame() {
    State::Main()->LateUpdate();
    State::Main()->CollectSome();
    gameLateUpdate.Call();
}

} // namespace Client
