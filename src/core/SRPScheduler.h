#pragma once

#include "core/SRPEngine.h"
#include "core/Singleton.h"
#include "engine/scene/FrameTasks.h"

namespace SrpEngine::Modules {

// The scheduler of the engine modules. It pauses while the engine does.
class SRPScheduler : public Singleton<SRPScheduler>, public FrameTasks, public EngineModule {
    ENGINE_TYPE(SRPScheduler, Singleton<SRPScheduler>)

public:
    SRPScheduler();
    void Step() override { FrameTasks::Step(); }
    void Dispose() override;

    RoutineHandle RunRoutine(Routine routine); // on the engine's object; does nothing without one
    void StopRoutine(RoutineHandle handle) { handle.Stop(); }
};

} // namespace SrpEngine::Modules
