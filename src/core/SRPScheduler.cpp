/*
 * Runs frame tasks as an engine module and logs their errors, while its routines run on the
 * engine's component.
 */
#include "core/SRPScheduler.h"

#include "engine/platform/Debug.h"

namespace SrpEngine::Modules {

ENGINE_DESCRIBE(SRPScheduler) {}

static void LogError(const std::exception& error) { Debug::LogError(std::string("[SRPScheduler]") + error.what()); }

SRPScheduler::SRPScheduler() : FrameTasks(&LogError) {}

void SRPScheduler::Dispose() {
    // This stops all routines of the component, including those not started by `RunRoutine`.
    if (SRPEngine* engine = SRPEngine::RuntimeInstance()) engine->StopAllRoutines();
    Clear();
}

RoutineHandle SRPScheduler::RunRoutine(Routine routine) {
    SRPEngine* engine = SRPEngine::RuntimeInstance();
    return engine ? engine->StartRoutine(std::move(routine)) : RoutineHandle();
}

} // namespace SrpEngine::Modules
