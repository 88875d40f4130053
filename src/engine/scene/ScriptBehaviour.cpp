/*
 * Starts coroutines for a component and builds timed calls to described methods on the same
 * mechanism, kept in a second group so that stopping the routines leaves them running.
 */
#include "engine/scene/ScriptBehaviour.h"

#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"

namespace Engine {

ENGINE_DESCRIBE(ScriptBehaviour) {}

static void LogError(const ScriptBehaviour& behaviour, std::string_view text) {
    Debug::LogError("[" + std::string(behaviour.GetType().name) + "]" + std::string(text), &behaviour);
}

RoutineHandle ScriptBehaviour::StartRoutine(Routine routine) {
    if (sceneObject->IsActiveInHierarchy()) return routines.Start(std::move(routine));
    LogError(*this, "StartRoutine, the object is inactive");
    return {};
}

static Routine CallLater(WeakRef<ScriptBehaviour> behaviour, const Method* method, double due, float period) {
    do {
        co_await Seconds(due - Time::Game());
        // The component may have gone during the wait, so the weak reference is asked again after
        // each one.
        if (!behaviour) co_return;
        ScriptBehaviour& alive = *behaviour; // for this frame, even if the method destroys it
        Debug::Guard(alive, method->name, [&] { method->Call(alive); });
        // Counts from the planned time, not from now, so that delays do not add up: due at 1 with
        // period 0.5, a call that comes at 1.02 still puts the next at 1.5.
        due += period;
    } while (period > 0);
}

void ScriptBehaviour::InvokeRepeating(std::string_view method, float first, float period) {
    const Method* found = GetType().FindMethod(method);
    if (found)
        invokes.Start(CallLater(this, found, Time::Game() + first, period));
    else
        LogError(*this, "Invoke, no method " + std::string(method));
}

} // namespace Engine
