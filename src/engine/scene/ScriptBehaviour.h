#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Routine.h"

namespace Engine {

// A component with routines and timed calls. Both end with the component and when its object is deactivated; a disabled one's run on.
class ScriptBehaviour : public Behaviour {
    ENGINE_TYPE(ScriptBehaviour, Behaviour)

public:
    RoutineHandle StartRoutine(Routine routine);  // its first step runs inside the call; on an inactive object an error, and no start
    void StopRoutine(RoutineHandle handle);
    void StopAllRoutines();

    // A described method without argument, in game time.
    void Invoke(std::string_view method, float seconds);
    void InvokeRepeating(std::string_view method, float first, float period);
    void CancelInvoke();
    void CancelInvoke(std::string_view method);
    bool IsInvoking(std::string_view method) const;
};

}  // namespace Engine
