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
    gameUpdate.function = State::Main()->Find("GameUpdate");
    gameLateUpdate.function = State::Main()->Find("GameLateUpdate");
}

// An error that comes in every frame is told once a second, with its count.
void ScriptLooper::Beat::Call() {
    try {
        if (function) function.Call();
    } catch (const Script::ScriptError& failure) {
        const bool isKnown = error == failure.what();
        if (!isKnown) error = failure.what(), count = 0;
        ++count;
        if (isKnown && Time::Real() < toldAt + 1) return;
        toldAt = Time::Real();
        const int times = std::exchange(count, 0);
        throw Script::ScriptError((times > 1 ? std::to_string(times) + " times: " : "") + error);
    }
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
