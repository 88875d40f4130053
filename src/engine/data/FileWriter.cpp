#include "engine/data/FileWriter.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace Engine {

// Takes the first name that no other writer holds, and no folder. So the next writer reuses the file that a killed process has left behind.
FileWriter::FileWriter(const std::filesystem::path& path, const std::string& mark) : path(path), stays(!mark.empty()) {
    if (path.has_parent_path()) std::filesystem::create_directories(path.parent_path());
    if (stays && Open(mark)) return;
    stays = false;
    for (int number = 1; !Open(std::to_string(number));) ++number;
}

bool FileWriter::Open(const std::string& mark) {
    beside = path;
    beside += "." + mark + ".part";
    constexpr int how = O_WRONLY | O_CREAT | O_CLOEXEC | O_APPEND;
    handle = open(beside.c_str(), how | O_EXCL, 0644);
    const bool isNew = handle >= 0;
    if (!isNew && errno == EEXIST) handle = open(beside.c_str(), how, 0644);
    if (handle < 0 && (errno == EISDIR || stays)) return false; // numbers are shorter, too
    if (handle < 0) Fail();

    const bool isLocked = flock(handle, LOCK_EX | LOCK_NB) == 0;
    if (!isLocked && errno != EWOULDBLOCK && isNew) { // the file system knows no locks, so nobody could safely go on
        stays = false;
        return true;
    }
    // Between opening and locking its former owner may have given the file its final name.
    struct stat opened, named;
    const bool isOurs = isLocked && fstat(handle, &opened) == 0 && stat(beside.c_str(), &named) == 0 && opened.st_ino == named.st_ino &&
                        (stays || ftruncate(handle, 0) == 0);
    if (!isOurs) close(handle);
    return isOurs;
}

FileWriter::~FileWriter() {
    if (handle < 0) return;
    if (!stays || GetSize() == 0) unlink(beside.c_str());
    close(handle);
}

void FileWriter::Fail() {
    stays = false; // a full disk gets its room back
    throw std::filesystem::filesystem_error("cannot write", path, {errno, std::generic_category()});
}

int64_t FileWriter::GetSize() const {
    struct stat file;
    return fstat(handle, &file) == 0 ? file.st_size : 0;
}

bool FileWriter::HasRoom(int64_t size) const {
    std::error_code unknown; // then there seems to be room without end
    const uintmax_t room = std::filesystem::space(beside, unknown).available;
    const int64_t missing = size - GetSize();
    return missing <= 0 || static_cast<uintmax_t>(missing) <= room;
}

void FileWriter::NeedRoom(int64_t size) {
    if (HasRoom(size)) return;
    errno = ENOSPC;
    Fail();
}

void FileWriter::CutTo(int64_t size) {
    if (ftruncate(handle, size) != 0) Fail();
}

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
