#include "core/log/LogFile.h"

#include "engine/platform/Application.h"

namespace Kestrom {

LogFile::LogFile() : LogFile(std::filesystem::path(Application::GetPersistentDataPath()) / "Log" / "DiagnosisLog.txt") {}

LogFile::LogFile(std::filesystem::path path) : path(std::move(path)) { ClearLog(); }

void LogFile::AppendLog(const LogItem& item) {
    const std::scoped_lock guard(lock);
    file.clear(); // clears an earlier failure: there may be room again
    file << Format("[{0}][{1}][{2}]: {3}", item.severity, item.moduleName, item.recordTime, item.message) << std::endl;
    if (!file) throw std::runtime_error("cannot write " + path.string());
}

void LogFile::ClearLog() {
    const std::scoped_lock guard(lock);
    std::error_code ignored; // opening the file reports the error
    std::filesystem::create_directories(path.parent_path(), ignored);
    file = std::ofstream(path, std::ios::binary);
}

} // namespace Kestrom
