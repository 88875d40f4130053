#pragma once

#include "engine/scene/ScriptBehaviour.h"
#include "script/Routines.h"

namespace Client {

// The result of StartRoutine in scripts.
class StartedRoutine final : public Sys::Object {
    ENGINE_TYPE(StartedRoutine, Sys::Object)

public:
    RoutineHandle handle;
};

// Runs scripts' routines as native routines of a component, so that they keep their order among all others and end with the component.
class ScriptRoutines : public Script::RoutineHost {
public:
    explicit ScriptRoutines(ScriptBehaviour& root) : root(&root) {}
    Ref<Sys::Object> Start(Script::ScriptRoutine routine) override;
    void Stop(Sys::Object& routine) override;

private:
    WeakRef<ScriptBehaviour> root;
};

} // namespace Client
