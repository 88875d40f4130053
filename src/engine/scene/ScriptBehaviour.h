#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Routine.h"

namespace Engine {

// A component with routines and timed calls. Routines end when the object is deactivated, calls only with the component.
class ScriptBehaviour : public Behaviour {
    ENGINE_TYPE(ScriptBehaviour, Behaviour)

public:
    RoutineHandle StartRoutine(Routine routine); // its first step runs inside the call; on an inactive object an error, and no start
    void StopRoutine(RoutineHandle handle) { handle.Stop(); }
    void StopAllRoutines() { routines.StopAll(); }

    // Calls a described method after some seconds of game time, in the same step as routines. Repeated calls keep their beat.
    void Invoke(std::string_view method, float seconds) { InvokeRepeating(method, seconds, 0); }
    void InvokeRepeating(std::string_view method, float first, float period);
    void CancelInvoke() { invokes.StopAll(); }

private:
    void OnSuspend() final { routines.StopAll(); }

    RoutineGroup routines{this}, invokes{this};
};

} // namespace Engine
