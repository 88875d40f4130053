/*
 * Maps a bundle's name and hash to a path on this device. Downloaded files are looked up on disk
 * and come first; packaged ones are looked up in a list that the constructor reads once. An empty
 * string means that there is no such path.
 */
#include "assets/bundles/BundleFiles.h"

#include "core/files/DataFolder.h"
#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/data/PackagedFiles.h"
#include "engine/platform/Application.h"

#include <algorithm>

namespace Kestrom {

namespace fs = std::filesystem;

static const std::string packagedFolder = "AssetBundle/";

static std::string FileName(const std::string& bundleName, const Hash128& hash) {
    return hash.IsValid() ? bundleName + "-" + hash.ToString() : bundleName;
}

// "main-menu-<hash>" is no file of the bundle "main".
static bool IsFileOf(std::string_view file, std::string_view bundleName) {
    // The length is compared first, so that the character after the name exists when it is read.
    return file.size() > bundleName.size() && file.starts_with(bundleName) && file[bundleName.size()] == '-' &&
           Hash128::Parse(file.substr(bundleName.size() + 1)).IsValid();
}

BundleFiles::BundleFiles() : folder(Application::GetPersistentDataPath() + "/AssetCache") {
    const std::string list = PackagedFiles::Read("file_list.txt");
    for (size_t start = 0; start < list.size();) {
        // The last line may lack a line break; "a\nb" gives both "a" and "b".
        const size_t end = std::min(list.find('\n', start), list.size());
        packagedFiles.insert(list.substr(start, end - start));
        start = end + 1;
    }
}

std::string BundleFiles::GetCachePath(const std::string& bundleName, const Hash128& hash) const {
    // An empty name would lead to the folder itself.
    return bundleName.empty() || !Files::IsSafeName(bundleName) ? "" : folder + "/" + FileName(bundleName, hash);
}

std::string BundleFiles::GetLocalPath(const std::string& bundleName, const Hash128& hash) const {
    const std::string cached = GetCachePath(bundleName, hash), packaged = packagedFolder + FileName(bundleName, hash);
    std::error_code isImpossible; // such as a very long name
    // For a refused name the path is empty, which is no regular file, so the search goes on among
    // the packaged files.
    if (fs::is_regular_file(cached, isImpossible)) return cached;
    return packagedFiles.contains(packaged) ? Application::GetStreamingAssetsPath() + "/" + packaged : "";
}

std::string BundleFiles::GetLocalPathIgnoreHash(const std::string& bundleName, const Hash128& hash) const {
    if (const std::string exact = GetLocalPath(bundleName, hash); !exact.empty()) return exact;
    // The name may contain folders: for "ui/main", the folder "ui" is searched for files of
    // "main". A refused name has an empty parent, so the search is skipped.
    const fs::path bare = GetCachePath(bundleName);
    if (fs::is_directory(bare.parent_path()))
        for (const fs::path& file : Files::List(bare.parent_path()))
            if (IsFileOf(file.filename().native(), bare.filename().native())) return file;

    const std::string prefix = packagedFolder + bundleName;
    // The set is sorted, so all entries with this prefix are neighbours. "main-menu-<hash>" is
    // among those for "main", and IsFileOf sorts it out.
    for (auto file = packagedFiles.lower_bound(prefix); file != packagedFiles.end() && file->starts_with(prefix); ++file)
        if (IsFileOf(*file, prefix)) return Application::GetStreamingAssetsPath() + "/" + *file;
    return "";
}

bool BundleFiles::ExistedInStreaming(std::string filePath) const {
    // The list is compared with forward slashes, so "a\b" is looked up as "a/b".
    std::ranges::replace(filePath, '\\', '/');
    return packagedFiles.contains(filePath);
}

// Packaged files are not touched, so GetLocalPath falls back to the packaged file of that name, if
// there is one. TakeManifest relies on this and on the result.
bool BundleFiles::DeleteCache(const std::string& bundleName, const Hash128& hash) const {
    std::error_code ignored;
    return fs::remove(Client::FilePlace(GetCachePath(bundleName, hash)), ignored);
}

void BundleFiles::ClearCache() const { Files::DeleteFolder(folder); }

std::string BundleFiles::LoadVersion() const {
    const std::string path = folder + "/version.txt";
    // A saved version wins over the packaged one. It lies in the cache folder, so ClearCache
    // removes it too and the packaged version counts again.
    return fs::is_regular_file(path) ? Files::Read(path) : PackagedFiles::Read(packagedFolder + "version.txt");
}

void BundleFiles::SaveVersion(std::string_view version) const { FileWriter::Write(Client::FilePlace(folder + "/version.txt"), version); }

} // namespace Kestrom
