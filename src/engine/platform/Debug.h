#pragma once

#include "engine/object/Delegate.h"
#include "engine/object/Values.h"

#include <atomic>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

enum class LogType { Error = 0, Assert = 1, Warning = 2, Log = 3, Exception = 4 };
ENGINE_ENUM(LogType, Error, Assert, Warning, Log, Exception)

// Listeners that are called on any thread, so plain functions: objects belong to the main thread. Any thread may add and remove them.
class ThreadedLogEvent {
public:
    using Listener = void (*)(const std::string& text, const std::string& stack, LogType type);

    void operator+=(Listener listener);
    void operator-=(Listener listener);
    std::vector<Listener> Listeners() const;

private:
    mutable std::mutex lock;
    std::vector<Listener> listeners;
};

// The engine's log. Any thread; a line names its class and says what failed, with which input. The context is the object that it is about.
struct Debug {
    static inline std::atomic<bool> logEnabled = true;
    // Types up to this one pass, exceptions always do; `Exception` lets nothing else through.
    static inline std::atomic<LogType> filterLogType = LogType::Log;

    // A handler's own messages are printed, but not delivered. All except plain messages and warnings carry the call stack. For an error of
    // a script that is the script's own stack, which is then cut from the text.
    static inline Delegate<void(const std::string& text, const std::string& stack, LogType type)> messageReceived; // the main thread's
    static inline ThreadedLogEvent messageReceivedThreaded;                                                        // all

    static void Log(std::string_view text, const Object* context = nullptr);
    static void LogWarning(std::string_view text, const Object* context = nullptr);
    static void LogError(std::string_view text, const Object* context = nullptr);
    static void LogException(const std::exception& error, const Object* context = nullptr);

    // Runs the call. If it fails, logs "[place]what, error" and returns as usual.
    template <class F> static void Guard(std::string_view place, std::string_view what, F&& call, const Object* context = nullptr) {
        try {
            call();
        } catch (const std::exception& error) {
            LogFailure(place, what, error, context);
        }
    }
    // The same for a method of an object, whose type is the place.
    template <class F> static void Guard(const Object& object, std::string_view method, F&& call) {
        Guard(object.GetType().name, method, call, &object);
    }

    // Reports a false condition and goes on. Development builds only.
    static void Assert(bool condition, std::string_view text = "Assertion failed", const Object* context = nullptr) {
        if (IsDebugBuild() && !condition) [[unlikely]]
            LogAssertion(text, context);
    }

    static constexpr bool IsDebugBuild() {
#ifdef ENGINE_DEVELOPMENT
        return true;
#else
        return false;
#endif
    }

private:
    static void LogAssertion(std::string_view text, const Object* context);
    static void LogFailure(std::string_view place, std::string_view what, const std::exception& error, const Object* context);
};

} // namespace Engine
