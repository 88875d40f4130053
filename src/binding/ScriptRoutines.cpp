/*
 * Drives each script routine from a native coroutine. Run resumes the script, turns what it yields
 * into a native wait and goes round again until the script ends. Start hands out the handle that
 * Stop later uses.
 */
#include "binding/ScriptRoutines.h"

#include "script/Any.h"

namespace Client {

ENGINE_DESCRIBE(StartedRoutine) {}

namespace {

// Null stays null, so Run resumes the script at once; an object of another type raises an error in
// the script.
Ref<WaitObject> WaitObjectOf(const Script::ScriptRoutine& script, const Script::Waiting& waiting) {
    auto* object = Cast<WaitObject>(waiting.object);
    if (!object && waiting.object) script.Raise("cannot wait for a " + std::string(waiting.object->GetType().fullName));
    return object;
}

// As scripts see it: all but nil and false.
bool IsTrue(const Script::Any& value) {
    const bool* known = value.As<bool>();
    return known ? *known : !value.IsNothing();
}

Routine Run(Script::ScriptRoutine script) {
    for (;;) {
        const Script::Waiting waiting = script.Resume();
        switch (waiting.what) {
        case Script::Waiting::For::End: co_return;
        case Script::Waiting::For::NextFrame: co_await NextFrame(); break;
        case Script::Waiting::For::Seconds: co_await Seconds(waiting.seconds); break;
        // Capturing by reference works because waiting lives in the coroutine's frame until the
        // test holds.
        case Script::Waiting::For::Test: co_await Until([&] { return IsTrue(waiting.test.Call<Script::Any>()); }); break;
        case Script::Waiting::For::Object: {
            const Ref<WaitObject> object = WaitObjectOf(script, waiting);
            // An object that is already done costs no wait.
            if (object && object->KeepWaiting()) co_await object;
        }
        }
    }
}

} // namespace

Ref<Sys::Object> ScriptRoutines::Start(Script::ScriptRoutine routine) {
    auto started = New<StartedRoutine>();
    started->handle = root->StartRoutine(Run(std::move(routine)));
    return started;
}

void ScriptRoutines::Stop(Sys::Object& routine) {
    // Other objects are ignored.
    if (const auto* started = Cast<StartedRoutine>(&routine)) started->handle.Stop();
}

} // namespace Client
