/*
 * Sends errors of the scheduler's listeners and tasks to the logger "Scheduler".
 */
#include "core/Scheduler.h"

#include "core/log/LogSystem.h"

namespace Kestrom {

ENGINE_DESCRIBE(Scheduler) { type.OnePerObject(); }

void Scheduler::LogError(const std::exception& error) { LogSystem::GetLogger("Scheduler").LogError(error); }

} // namespace Kestrom
