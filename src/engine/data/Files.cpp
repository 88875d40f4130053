/*
 * Reads whole files, lists them by pattern, deletes folders and works out where paths lead. The
 * functions share no state, and failures to read, list or delete raise `filesystem_error`.
 */
#include "engine/data/Files.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Engine {

namespace fs = std::filesystem;

std::string Files::Read(const fs::path& path) {
    const int handle = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    struct stat info {};
    std::string content;
    ssize_t count = handle < 0 || fstat(handle, &info) < 0 ? -1 : 1;
    size_t size = 0;
    while (count > 0) {
        // One spare byte shows the end. Files of the system, such as those in /proc, report no size.
        if (size == content.size()) content.resize(std::max(size + 4096, static_cast<size_t>(info.st_size) + 1));
        // A file of 10000 bytes gets room for 10001: the first read brings 10000, the second has
        // one byte free and returns 0, without further growth.
        count = read(handle, content.data() + size, content.size() - size);
        if (count > 0) size += static_cast<size_t>(count);
    }
    // `close` may change `errno`.
    const int error = errno;
    if (handle >= 0) close(handle);
    if (count < 0) throw fs::filesystem_error("cannot read", path, {error, std::generic_category()});
    content.resize(size);
    return content;
}

// Must not start at the closing zero, but stops there at the latest, since zero is no inner byte
// of a character.
static const char* NextCharacter(const char* text) {
    do ++text;
    while ((*text & 0xC0) == 0x80); // within one of UTF-8
    return text;
}

// Matches the whole name, and case counts. Only the last star is retried: each mismatch lets it
// swallow one more character. With "*.gz" on "a.tar.gz" the try at ".tar" fails at 't', and the
// star grows until ".gz" fits.
static bool Fits(const char* name, const char* pattern) {
    const char *star = nullptr, *tried = nullptr; // the last one, and from where on the rest of the pattern was looked for
    while (*name) {
        if (*pattern == '*') {
            star = pattern++;
            tried = name;
        } else if (*pattern == '?') {
            ++pattern;
            name = NextCharacter(name);
        } else if (*pattern == *name) {
            ++pattern, ++name;
        } else if (star) {
            pattern = star + 1;
            name = tried = NextCharacter(tried);
        } else
            return false;
    }
    while (*pattern == '*') ++pattern;
    // The name is used up, so the pattern must be, too: "a?" does not fit "a".
    return !*pattern;
}

template <class Iterator> static std::vector<fs::path> ListBy(const fs::path& folder, const std::string& pattern) {
    std::vector<fs::path> files;
    for (const fs::directory_entry& entry : Iterator(folder))
        if (!entry.is_directory() && Fits(entry.path().filename().c_str(), pattern.c_str())) files.push_back(entry.path());
    // Folders are iterated in no fixed order.
    std::ranges::sort(files, {}, &fs::path::native);
    return files;
}

std::vector<fs::path> Files::List(const fs::path& folder, const std::string& pattern, bool deep) {
    return deep ? ListBy<fs::recursive_directory_iterator>(folder, pattern) : ListBy<fs::directory_iterator>(folder, pattern);
}

// Goes on after a failure, and tells the first one.
static void DeleteAll(const fs::path& path, std::error_code& failure) {
    std::error_code error;
    // Looks at a link itself, so that a link to a folder is removed and its target left alone.
    if (fs::is_directory(fs::symlink_status(path, error))) {
        fs::permissions(path, fs::perms::owner_all, fs::perm_options::add, error); // files in a read-only folder can't be deleted
        for (const fs::directory_entry& entry : fs::directory_iterator(path, error)) DeleteAll(entry.path(), failure);
    }
    fs::remove(path, error);
    if (!failure) failure = error;
}

void Files::DeleteFolder(const fs::path& path) {
    std::error_code failure;
    fs::remove_all(path, failure);
    if (!failure) return;
    // `DeleteAll` keeps a failure that is already set, so the old one must go.
    failure.clear();
    DeleteAll(path, failure);
    if (failure) throw fs::filesystem_error("cannot delete all", path, failure);
}

// A zero byte would cut the name short.
bool Files::IsSafeName(const fs::path& name) {
    return !name.is_absolute() && std::ranges::find(name, "..") == name.end() && name.native().find('\0') == std::string::npos;
}

// Gives the part of `path` beneath `folder` once links and ".." are resolved. It is empty if the
// path lies outside or is the folder itself. Elements are compared whole: for "/a/b",
// "/a/b/c/../d" gives "d" and "/a/bc" nothing.
fs::path Files::Below(const fs::path& folder, const fs::path& path) {
    const fs::path root = fs::weakly_canonical(fs::absolute(folder)), real = fs::weakly_canonical(fs::absolute(path));
    auto [rootEnd, part] = std::ranges::mismatch(root, real);
    fs::path below;
    if (rootEnd == root.end())
        for (; part != real.end(); ++part) below /= *part;
    return below;
}

} // namespace Engine
