#pragma once

#include <string>

namespace Engine {

// Leaves a text file below `crash/` in the persistent folder when the program crashes: the values given here, the exception or signal, the
// stack, the last error lines. Off under sanitizers, which report crashes themselves.
struct CrashReporter {
    static void Configure(const std::string& channel, const std::string& version, const std::string& user);
    // Watches for signals. Logs a line for what the last run has left; of all reports the newest 10 stay.
    static void Start(const std::string& applicationId);
    static void EnableExceptionHandler(); // the text of exceptions that nobody catches

    static void SetUserId(const std::string& user);
    static void SetScene(int scene);
};

} // namespace Engine
