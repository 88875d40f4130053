#pragma once

#include "core/log/Logger.h"

namespace Kestrom {

// Passes messages on to the engine's log, with module and time.
class LogConsole : public ILogAppender {
public:
    void AppendLog(const LogItem& item) override;

    static void Write(LogSeverity severity, std::string_view text, const Object* context = nullptr);
};

} // namespace Kestrom
