#pragma once

#include "engine/object/Delegate.h"

#include <string>
#include <string_view>

namespace Engine {

enum class LogType { Error = 0, Assert = 1, Warning = 2, Log = 3, Exception = 4 };

// The engine's log. Any thread; a line names its class and says what failed, with which input.
struct Debug {
    static void Log(std::string_view text, const Object* context = nullptr);
    static void LogWarning(std::string_view text, const Object* context = nullptr);
    static void LogError(std::string_view text, const Object* context = nullptr);
    static void LogException(const std::exception& error, const Object* context = nullptr);
};

}  // namespace Engine
