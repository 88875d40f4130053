#include "engine/data/PackagedFiles.h"

#include "engine/data/Files.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Engine {

namespace fs = std::filesystem;

static fs::path Full(const std::string& path) { return PackagedFiles::folder / path; }

bool PackagedFiles::Exists(const std::string& path) { return fs::exists(Full(path)); }
std::string PackagedFiles::Read(const std::string& path) { return Files::Read(Full(path)); }

std::vector<std::string> PackagedFiles::List(const std::string& folder) {
    std::vector<std::string> names;
    std::error_code isMissing;
    for (const fs::directory_entry& entry : fs::directory_iterator(Full(folder), isMissing)) names.push_back(entry.path().filename());
    std::ranges::sort(names);
    return names;
}

PackagedFiles::OpenFile PackagedFiles::Open(const std::string& path) {
    const int handle = open(Full(path).c_str(), O_RDONLY | O_CLOEXEC);
    struct stat info;
    if (handle >= 0 && fstat(handle, &info) == 0) return {handle, 0, static_cast<uint64_t>(info.st_size)};
    throw fs::filesystem_error("cannot open", path, {errno, std::generic_category()});
}

} // namespace Engine
