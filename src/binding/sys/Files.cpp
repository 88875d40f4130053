/*
 * Gives scripts the file, folder and path functions of Sys.IO on top of std::filesystem. Paths
 * that are written, moved or deleted go through InDataFolder first, while paths that are only read
 * are used as they come. The Exists functions answer false where others raise an error. Opening a
 * file yields an OpenFile, which shows only that the opening worked.
 */
#include "engine/data/Files.h"
#include "binding/Table.h"
#include "core/files/DataFolder.h"
#include "core/files/FilesUtility.h"

#include <fstream>

// Scripts can read everywhere, but only write in the client's data folder. Reading a missing file raises an error.

namespace Client {

namespace fs = std::filesystem;
using SrpEngine::FilesUtility;

// What scripts get for a file that they open or make. It has no members, so the file is closed at once.
class OpenFile final : public Sys::Object {
    ENGINE_TYPE(OpenFile, Sys::Object)

public:
    static Ref<OpenFile> Open(const fs::path& path, std::ios::openmode mode) {
        // The stream is a temporary, so the file is closed again before this line ends. The mode
        // decides what happens to the file: in and in|out need an existing one, while out|trunc
        // creates it or empties it.
        if (!std::fstream(path, mode | std::ios::binary)) throw std::runtime_error("cannot open " + path.string());
        return New<OpenFile>();
    }
};
ENGINE_DESCRIBE(OpenFile) {}

enum class SearchOption { TopDirectoryOnly, AllDirectories };
ENGINE_ENUM(SearchOption, TopDirectoryOnly, AllDirectories)
EXPOSE_ENUM("Sys.IO.SearchOption", SearchOption)

// Moves a file or a folder. Raises an error if the target exists.
static void Move(const std::string& from, const std::string& to) {
    const fs::path target = InDataFolder(to);
    // Needed because fs::rename would silently replace an existing file.
    if (fs::exists(target)) throw std::runtime_error("there is already " + to);
    fs::rename(InDataFolder(from), target);
}

static std::vector<std::string> GetFiles(const std::string& path, const std::string& pattern, SearchOption option) {
    // The last argument tells List whether to go into subfolders.
    const auto files = Files::List(path, pattern, option == SearchOption::AllDirectories);
    return {files.begin(), files.end()};
}

// Impossible names and forbidden places have the status of missing files.
static fs::file_status StatusOf(const std::string& path) {
    // With an error code, fs::status reports failure in its result and doesn't throw.
    std::error_code ignored;
    return fs::status(path, ignored);
}

// Never defined: like File and Path below, it only serves as the type that names a table.
struct Directory;
static void Bind(LibraryTable<Directory>& type) {
    // The shorter overloads of GetFiles fill in "*" and the top folder only. CreateDirectory also
    // makes missing parent folders and accepts a folder that already exists. Deleting a folder
    // that doesn't exist raises no error in the plain form, as fs::remove just returns false.
    type.Function("CreateDirectory", [](const std::string& path) { fs::create_directories(InDataFolder(path)); })
        .Function("Exists", [](const std::string& path) { return fs::is_directory(StatusOf(path)); })
        .Function("GetFiles", [](const std::string& path) { return GetFiles(path, "*", SearchOption::TopDirectoryOnly); })
        .Function("GetFiles", [](const std::string& path,
                                 const std::string& pattern) { return GetFiles(path, pattern, SearchOption::TopDirectoryOnly); })
        .Function("GetFiles", &GetFiles)
        .Function("Move", &Move)
        .Function("Delete", [](const std::string& path) { fs::remove(InDataFolder(path)); }) // raises unless the folder is empty
        .Function("Delete", [](const std::string& path, bool recursive) {
            if (recursive)
                Files::DeleteFolder(InDataFolder(path));
            else
                fs::remove(InDataFolder(path));
        });
}
EXPOSE(LibraryTable, Directory, "Sys.IO.Directory")

static void Copy(const std::string& from, const std::string& to, bool overwrite) {
    // Only the target is confined to the data folder. Without overwrite, an existing target raises
    // an error.
    fs::copy_file(from, FilePlace(InDataFolder(to)), overwrite ? fs::copy_options::overwrite_existing : fs::copy_options::none);
}
// Keeps the old content in the backup, if one is named.
static void Replace(const std::string& source, const std::string& destination, const std::string& backup) {
    const fs::path target = FilePlace(InDataFolder(destination));
    // Must come before the second rename, which would replace the old content. If the destination
    // is missing, this raises an error and the source stays where it is.
    if (!backup.empty()) fs::rename(target, FilePlace(InDataFolder(backup)));
    fs::rename(InDataFolder(source), target);
}
static std::vector<uint8_t> ReadAllBytes(const std::string& path) {
    const std::string bytes = Files::Read(path);
    return {bytes.begin(), bytes.end()};
}

struct File;
static void Bind(LibraryTable<File>& type) {
    // OpenText only reads, so it takes any path. Open also asks for writing and is therefore kept
    // to the data folder. ReadAllText passes the content through ToText, and ReadAllBytes returns
    // it unchanged.
    type.Function("OpenText", [](const std::string& path) { return OpenFile::Open(path, std::ios::in); })
        .Function("Copy", [](const std::string& from, const std::string& to) { Copy(from, to, false); })
        .Function("Copy", &Copy)
        .Function("Create",
                  [](const std::string& path) { return OpenFile::Open(FilePlace(InDataFolder(path)), std::ios::out | std::ios::trunc); })
        .Function("Delete", [](const std::string& path) { fs::remove(FilePlace(InDataFolder(path))); })
        .Function("Exists", [](const std::string& path) { return fs::is_regular_file(StatusOf(path)); })
        .Function("Open", [](const std::string& path) { return OpenFile::Open(InDataFolder(path), std::ios::in | std::ios::out); })
        .Function("ReadAllText", [](const std::string& path) { return FilesUtility::ToText(Files::Read(path)); })
        .Function("ReadAllBytes", &ReadAllBytes)
        .Function("Replace", &Replace)
        .Function("Move", &Move);
}
EXPOSE(LibraryTable, File, "Sys.IO.File")

struct Path;
static void Bind(LibraryTable<Path>& type) {
    // These work on the text of the path and don't need the file to exist. HasExtension follows
    // std::filesystem: "a.txt" has an extension, ".txt" alone has none.
    type.Function("GetDirectoryName", [](const std::string& path) { return FilesUtility::GetDirectoryName(path); })
        .Function("GetFileName", [](const std::string& path) { return FilesUtility::GetFileName(path); })
        .Function("HasExtension", [](const std::string& path) { return fs::path(path).has_extension(); });
}
EXPOSE(LibraryTable, Path, "Sys.IO.Path")

} // namespace Client
