#include "core/log/LogFile.h"

namespace Kestrom {

LogFile::LogFile(std::filesystem::path path) : path(std::move(path)) { ClearLog(); }

void LogFile::AppendLog(const LogItem& item) {
    const std::scoped_lock guard(lock);
    file << Format("[{0}][{1}][{2}]: {3}", item.severity, item.moduleName, item.recordTime, item.message) << std::endl;
    if (!file) throw std::runtime_error("cannot write " + path.string());
}

void LogFile::ClearLog() {
    const std::scoped_lock guard(lock);
    std::error_code ignored; // opening the file tells
    std::filesystem::create_directories(path.parent_path(), ignored);
    file = std::ofstream(path, std::ios::binary);
}

} // namespace Kestrom
