/*
 * Writes a line for each callback; one flag per frame callback, swapped on its first call,
 * silences later calls.
 */
#include "client/LifeLog.h"

#include "engine/platform/Debug.h"

namespace Client {

ENGINE_DESCRIBE(LifeLog) {}

void LifeLog::Log(std::string_view callback) const { Debug::Log("[LifeLog]" + std::string(callback) + ", " + GetName()); }

void LifeLog::LogFirst(std::string_view callback, bool& isTold) const {
    if (!std::exchange(isTold, true)) Log(callback);
}

} // namespace Client
