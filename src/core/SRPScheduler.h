#pragma once

#include "core/SRPEngine.h"
#include "core/Singleton.h"
#include "engine/scene/FrameTasks.h"

namespace SrpEngine::Modules {

// The scheduler of the engine modules, which stands still while the engine does.
class SRPScheduler : public Singleton<SRPScheduler>, public FrameTasks, public EngineModule {
    ENGINE_TYPE(SRPScheduler, Singleton<SRPScheduler>)

public:
    SRPScheduler();
    void Step() override { FrameTasks::Step(); }
    void Dispose() override;

    RoutineHandle RunRoutine(Routine routine); // on the engine object; without one nothing starts
    void StopRoutine(RoutineHandle handle) { handle.Stop(); }
};

} // namespace SrpEngine::Modules
