#include "engine/data/FileWriter.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace Engine {

FileWriter::FileWriter(const std::filesystem::path& path) : path(path) {
    if (path.has_parent_path()) std::filesystem::create_directories(path.parent_path());
    for (int number = 1; !Open(number);) ++number;
}

// Takes the first name that no other writer holds, and no folder. So the next writer reuses the file that a killed process has left behind.
bool FileWriter::Open(int number) {
    beside = path;
    beside += "." + std::to_string(number) + ".part";
    constexpr int how = O_WRONLY | O_CREAT | O_CLOEXEC;
    handle = open(beside.c_str(), how | O_EXCL, 0644);
    const bool isNew = handle >= 0;
    if (!isNew && errno == EEXIST) handle = open(beside.c_str(), how, 0644);
    if (handle < 0 && errno == EISDIR) return false;
    if (handle < 0) Fail();

    const bool isLocked = flock(handle, LOCK_EX | LOCK_NB) == 0;
    if (!isLocked && errno != EWOULDBLOCK && isNew) return true; // the file system knows no locks
    // Between opening and locking its former owner may have given the file its final name.
    struct stat opened, named;
    const bool isOurs = isLocked && fstat(handle, &opened) == 0 && stat(beside.c_str(), &named) == 0 && opened.st_ino == named.st_ino &&
                        ftruncate(handle, 0) == 0;
    if (!isOurs) close(handle);
    return isOurs;
}

FileWriter::~FileWriter() {
    if (handle < 0) return;
    unlink(beside.c_str());
    close(handle);
}

void FileWriter::Fail() const { throw std::filesystem::filesystem_error("cannot write", path, {errno, std::generic_category()}); }

void FileWriter::Write(std::string_view bytes) {
    while (!bytes.empty()) {
        const ssize_t count = write(handle, bytes.data(), bytes.size());
        if (count < 0 && errno != EINTR) Fail();
        if (count > 0) bytes.remove_prefix(static_cast<size_t>(count));
    }
}

void FileWriter::Finish() {
    std::filesystem::rename(beside, path);
    close(std::exchange(handle, -1));
}

void FileWriter::Write(const std::filesystem::path& path, std::string_view bytes) {
    FileWriter writer(path);
    writer.Write(bytes);
    writer.Finish();
}

} // namespace Engine
