/*
 * Packs a file or a folder into one zip archive and unpacks archives again. Both packing methods
 * check the source, work out the target, add entries, and call `Finish` before the callback.
 * Unpacking goes entry by entry into a folder that must already exist. Nothing is rolled back, so
 * an error midway leaves the entries extracted before it.
 */
#include "core/files/ZipUtils.h"

#include "core/files/DataFolder.h"
#include "engine/data/ZipReader.h"
#include "engine/data/ZipWriter.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Settings.h"

namespace Client {

namespace fs = std::filesystem;

namespace {

fs::path PathOf(const std::string& text) { return Replace(text, "\\", "/"); }

void Expect(bool isThere, const char* what, const fs::path& path) {
    if (!isThere) throw std::runtime_error(what + path.string() + " 不存在!");
}

fs::path TargetOf(const std::string& folder, const std::string& name, const fs::path& otherwise) {
    // ".zip" is added to a given name as well: "a" gives "a.zip", and "a.zip" gives "a.zip.zip".
    return PathOf(folder) / ((name.empty() ? otherwise.string() : name) + ".zip");
}

ZipWriter Archive(const fs::path& path, bool isEncrypt) { return ZipWriter(path, isEncrypt ? Settings::Get("archivePassword", "") : ""); }

} // namespace

void ZipUtils::ZipFile(const std::string& fileToZip, const std::string& zipedPath, const std::string& zipedFileName,
                       const Sys::Action<>& complete, int compressionLevel, bool isEncrypt) {
    const fs::path file = PathOf(fileToZip);
    Expect(fs::is_regular_file(file), "指定要压缩的文件: ", file);
    ZipWriter archive = Archive(TargetOf(zipedPath, zipedFileName, file.stem()), isEncrypt);
    archive.AddFile(file.filename(), file, compressionLevel);
    archive.Finish();
    if (complete) complete();
}

void ZipUtils::ZipDirectory(const std::string& directoryToZip, const std::string& zipedPath, const std::string& zipedFileName,
                            const Sys::Action<>& complete, bool isEncrypt) {
    const fs::path folder = PathOf(directoryToZip);
    Expect(fs::is_directory(folder), "指定的目录: ", folder);
    // `canonical` comes first because "pack/" has an empty file name and "." has only ".";
    // resolved, both give the folder's real name.
    const fs::path target = TargetOf(zipedPath, zipedFileName, fs::canonical(folder).filename());
    ZipWriter archive = Archive(target, isEncrypt);
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
        // The target may lie inside the folder being packed, and the archive must not take itself
        // in. `exists` is asked first, as `equivalent` can raise an error for a missing file.
        const bool isOldArchive = fs::exists(target) && fs::equivalent(entry, target);
        // Entry names start below the folder: "pack/a/b.txt" is stored as "a/b.txt". Only regular
        // files are added, so empty folders are lost.
        if (entry.is_regular_file() && !isOldArchive) archive.AddFile(entry.path().lexically_relative(folder), entry);
    }
    archive.Finish();
    if (complete) complete();
}

void ZipUtils::UnZip(const std::string& zipFile, const std::string& targetDirectory, const Sys::Action<>& complete,
                     const std::string& password, bool overWrite) {
    const fs::path folder = PathOf(targetDirectory);
    Expect(fs::is_directory(folder), "指定的目录: ", folder);
    const ZipReader archive(PathOf(zipFile), password);
    for (const ZipReader::Entry& entry : archive.Entries()) {
        if (!entry.IsSafe()) continue;
        const fs::path path = InDataFolder(folder / entry.name);
        // A name ending in "/" stands for a folder, which has no content to extract.
        if (entry.name.ends_with('/'))
            fs::create_directories(path);
        else if (!fs::exists(FilePlace(path)) || overWrite)
            entry.ExtractTo(path);
    }
    if (complete) complete();
}

} // namespace Client
