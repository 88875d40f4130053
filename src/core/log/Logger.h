#pragma once

#include "engine/object/Values.h"
#include "engine/object/text/DateTime.h"
#include "engine/object/text/Format.h"

namespace Kestrom {

enum class LogSeverity { Debug, Info, Warning, Error };
ENGINE_ENUM(LogSeverity, Debug, Info, Warning, Error)

struct LogItem {
    std::string_view moduleName;
    LogSeverity severity;
    DateTime recordTime;
    float recordTimeSinceStart; // seconds of real time
    std::string message;
    const Object* context; // what the message is about, if it is about an object
};

// A destination for messages. It is called on the thread that logs.
class ILogAppender {
public:
    virtual ~ILogAppender() = default;
    virtual void AppendLog(const LogItem& item) = 0;
};

// Writes the log of one module: see `LogSystem::GetLogger`. A message is a text, a format with its values, or an error. The object that it
// is about may stand before it. Any thread may log.
//     logger.LogError("{0} failed: {1}", assetID, error);
class Logger {
public:
    explicit Logger(std::string_view moduleName) : moduleName(moduleName) {}

    // Logs only in development builds.
    template <class... A> void LogDebug([[maybe_unused]] const A&... message) const {
#ifdef ENGINE_DEVELOPMENT
        Log(LogSeverity::Debug, message...);
#endif
    }
    template <class... A> void LogInfo(const A&... message) const { Log(LogSeverity::Info, message...); }
    template <class... A> void LogWarning(const A&... message) const { Log(LogSeverity::Warning, message...); }
    template <class... A> void LogError(const A&... message) const { Log(LogSeverity::Error, message...); }

    template <class... A> void Log(LogSeverity severity, std::string_view text, const A&... values) const {
        Log(severity, static_cast<const Object*>(nullptr), text, values...);
    }
    template <class... A> void Log(LogSeverity severity, const Object* context, std::string_view text, const A&... values) const {
        if constexpr (sizeof...(A) == 0) {
            Write(severity, context, std::string(text));
        } else {
            const FormatArgument list[] = {FormatArgument(values)...};
            Write(severity, context, Fill(text, list));
        }
    }
    void Log(LogSeverity severity, const std::exception& error) const { Log(severity, nullptr, error); }
    void Log(LogSeverity severity, const Object* context, const std::exception& error) const;

private:
    static std::string Fill(std::string_view format, std::span<const FormatArgument> values);
    void Write(LogSeverity severity, const Object* context, std::string message) const;

    const std::string moduleName;
};

} // namespace Kestrom
