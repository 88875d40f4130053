#pragma once

#include "core/log/Logger.h"

#include <filesystem>
#include <fstream>
#include <mutex>

namespace Kestrom {

// Writes messages to a file of its own, which it overwrites. Each line is on the disk at once, so a crash
// loses none. Tools may add one to the log; the client itself writes none.
class LogFile : public ILogAppender {
public:
    LogFile(); // "Log/DiagnosisLog.txt" in the persistent folder
    explicit LogFile(std::filesystem::path path);

    void AppendLog(const LogItem& item) override;
    void ClearLog();

private:
    const std::filesystem::path path;
    std::ofstream file;
    std::mutex lock; // of the file
};

} // namespace Kestrom
