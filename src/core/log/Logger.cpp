/*
 * Turns errors and formats into plain text, adds module and time, and passes the result to
 * `LogSystem`. The templates in the header end here, in `Write`.
 */
#include "core/log/Logger.h"

#include "core/log/LogSystem.h"
#include "engine/platform/Time.h"

#include <cxxabi.h>

namespace Kestrom {

static std::string FullText(const std::exception& error) {
    // The demangled name is allocated with `malloc`, hence `free`. If demangling fails it is null,
    // and "error" stands in.
    const std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(typeid(error).name(), nullptr, nullptr, nullptr),
                                                           &std::free);
    return std::string(name ? name.get() : "error") + ": " + error.what();
}

void Logger::Log(LogSeverity severity, const Object* context, const std::exception& error) const {
    Write(severity, context, FullText(error));
}

std::string Logger::Fill(std::string_view format, std::span<const FormatArgument> values) {
    try {
        return FormatList(format, values);
    } catch (const FormatError&) {
        // A format that doesn't fit its values is logged unfilled, so the message isn't lost.
        return std::string(format);
    }
}

void Logger::Write(LogSeverity severity, const Object* context, std::string message) const {
    LogSystem::Append({moduleName, severity, DateTime::Now(), Time::GetRealtimeSinceStartup(), std::move(message), context});
}

} // namespace Kestrom
