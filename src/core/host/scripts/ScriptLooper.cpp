/*
 * Drives the scripts from the engine's frame. At its start it checks for the beat tables and finds
 * the two optional functions. In a frame, each phase first updates the main state, then collects
 * garbage and calls its function last, so an error in the beats skips that function for this
 * phase. A physics step runs just the fixed update.
 */
#include "core/host/scripts/ScriptLooper.h"

#include "core/host/GameRoot.h"
#include "engine/platform/Time.h"
#include "engine/scene/NeedComponent.h"
#include "script/State.h"

namespace Client {

using Script::State;

ENGINE_DESCRIBE(ScriptLooper) { type.OnePerObject(); }

void ScriptLooper::OnStart() {
    try {
        FindFunctions();
    } catch (const std::exception&) {
        // Removes the component before the error goes on, so that no frame runs it half set up.
        DestroyNow(this);
        throw;
    }
}

void ScriptLooper::FindFunctions() {
    State* state = NeedComponent<GameRoot>(*this).GetLuaState();
    if (!state) throw Script::ScriptError("the client root has no scripts yet");
    // The beats are required, but the two functions below may be missing: `Call` skips an empty
    // one.
    for (const char* beat : {"UpdateBeat", "LateUpdateBeat", "FixedUpdateBeat"})
        if (!state->FindTable(beat)) throw Script::ScriptError(std::string("Lua table ") + beat + " not exists");
    gameUpdate.function = state->Find("GameUpdate");
    gameLateUpdate.function = state->Find("GameLateUpdate");
}

// An error that occurs in every frame is reported once a second, with its count.
void ScriptLooper::Beat::Call() {
    try {
        if (function) function.Call();
    } catch (const Script::ScriptError& failure) {
        // At 60 frames a second, the first failure is thrown at once without a count. The next 59
        // are swallowed, and the one a second later reads "60 times: ...". A different error is
        // thrown at once, and the count of the old one is dropped.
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
