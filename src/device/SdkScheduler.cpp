/*
 * Turns each call from Java into a task for the main thread; methods without a handler are
 * ignored.
 */
#include "device/SdkScheduler.h"

#include "core/log/LogSystem.h"

namespace Kestrom {

ENGINE_DESCRIBE(SdkScheduler) { type.OnePerObject(); }

void SdkScheduler::LogError(const std::exception& error) { LogSystem::GetLogger("SdkScheduler").LogError(error); }

void SdkListener::Called(std::string_view method, const Values& arguments) {
    const auto handler = handlers.find(method);
    // The task owns copies of the handler and the arguments, so it doesn't need the listener to be
    // alive when it runs.
    if (handler != handlers.end()) SdkScheduler::PostTask([handler = handler->second, arguments] { handler(arguments); });
}

} // namespace Kestrom
