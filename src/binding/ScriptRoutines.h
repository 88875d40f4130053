#pragma once

#include "engine/scene/ScriptBehaviour.h"
#include "script/Routines.h"

namespace Client {

// What StartRoutine gives to scripts.
class StartedRoutine final : public Sys::Object {
    ENGINE_TYPE(StartedRoutine, Sys::Object)

public:
    RoutineHandle handle;
};

// Runs the routines of scripts as native ones of a component, so that they keep their place among all others and end with it.
class ScriptRoutines : public Script::RoutineHost {
public:
    explicit ScriptRoutines(ScriptBehaviour& root) : root(&root) {}
    Ref<Sys::Object> Start(Script::ScriptRoutine routine) override;
    void Stop(Sys::Object& routine) override;

private:
    WeakRef<ScriptBehaviour> root;
};

} // namespace Client
