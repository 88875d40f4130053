#pragma once

#include "engine/scene/ScriptBehaviour.h"
#include "script/Routines.h"

namespace Client {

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
