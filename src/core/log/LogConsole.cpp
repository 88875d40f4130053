/*
 * Maps four severities to the engine's three kinds of log entry, Debug and Info sharing one.
 * `AppendLog` puts module and time first, while `Write` passes the text on unchanged.
 */
#include "core/log/LogConsole.h"

#include "engine/platform/Debug.h"

namespace Kestrom {

void LogConsole::AppendLog(const LogItem& item) {
    Write(item.severity, Format("[{0}][{1}]: {2}", item.moduleName, item.recordTime, item.message));
}

void LogConsole::Write(LogSeverity severity, std::string_view text, const Object* context) {
    switch (severity) {
    case LogSeverity::Debug:
    case LogSeverity::Info: Debug::Log(text, context); break;
    case LogSeverity::Warning: Debug::LogWarning(text, context); break;
    case LogSeverity::Error: Debug::LogError(text, context); break;
    }
}

} // namespace Kestrom
