#pragma once

#include "core/SRPEngine.h"
#include "core/Singleton.h"

namespace SrpEngine::Modules {

// The scheduler of the engine modules: the engine object steps it while the engine runs.
class SRPScheduler : public Singleton<SRPScheduler>, public FrameTasks, public EngineModule {
    ENGINE_TYPE(SRPScheduler, Singleton<SRPScheduler>)

public:
    SRPScheduler();
    void Dispose() override;

    RoutineHandle RunRoutine(Routine routine); // on the engine object; without one nothing starts
    void StopRoutine(RoutineHandle handle) { handle.Stop(); }
};

} // namespace SrpEngine::Modules
