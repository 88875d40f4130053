/*
 * Converts and cuts paths as plain text, without looking at the disk except to delete a folder's
 * content. The cutting methods return views into the caller's text, so that text must outlive the
 * result. They split at "/" only, so a path with "\" has to go through `ToUrl` first.
 */
#include "core/files/PathUtilities.h"

#include "core/files/FilesUtility.h"
#include "engine/object/text/Text.h"
#include "engine/object/text/Text16.h"
#include "engine/platform/Application.h"

namespace Client {

std::string PathUtilities::ToUrl(std::string_view path) { return Replace(path, "\\", "/"); }

std::string PathUtilities::FileToAssetPath(std::string_view path) {
    const std::string url = ToUrl(path), root = Application::GetDataPath() + "/";
    // The "/" at the end of `root` keeps a sibling out: with the data path "/d", "/data/x" doesn't
    // match. An empty data path makes `root` just "/", which would match every absolute path,
    // hence the size check.
    return root.size() > 1 && url.starts_with(root) ? "Assets/" + url.substr(root.size()) : url;
}

std::string PathUtilities::AssetToFilePath(std::string_view path) {
    constexpr std::string_view assets = "Assets/";
    const std::string url = ToUrl(path);
    return Replace(url.starts_with(assets) ? Open(Application::GetDataPath(), url.substr(assets.size())) : url, "/", "\\");
}

std::string PathUtilities::Open(std::string_view first, std::string_view second) {
    first = RemoveEndSeparators(first), second = RemoveStartSeparators(second);
    std::string path(first);
    if (!first.empty() && !second.empty()) path += '/';
    return path += second;
}

// With nothing but slashes the search gives npos, and npos + 1 wraps to 0, so the result is empty.
std::string_view PathUtilities::RemoveEndSeparators(std::string_view path) { return path.substr(0, path.find_last_not_of('/') + 1); }

std::string_view PathUtilities::RemoveStartSeparators(std::string_view path) {
    // Without the limit, npos as a start would make `substr` throw for an empty path or one of
    // slashes only.
    return path.substr(std::min(path.find_first_not_of('/'), path.size()));
}

std::string_view PathUtilities::MoveUp(std::string_view path) {
    path = RemoveEndSeparators(path);
    return path.substr(0, path.rfind('/'));
}

std::string_view PathUtilities::GetFirstFolder(std::string_view path) {
    path = RemoveStartSeparators(path);
    return path.substr(0, path.find('/'));
}

std::string_view PathUtilities::SkipFirstFolder(std::string_view path) {
    path = RemoveStartSeparators(path);
    const size_t end = path.find('/');
    // A single folder comes back whole, without its leading slashes: "/a" gives "a".
    return end == path.npos ? path : path.substr(end);
}

std::string_view PathUtilities::RemoveAllExtension(std::string_view text) { return text.substr(0, text.find('.')); }

std::string PathUtilities::ReplaceByIndex(std::string_view source, std::string_view replace, int start, int length) {
    std::string result(Text16::Substring(source, 0, start));
    result += replace;
    // Added as double, since the sum of two large ints could overflow int.
    return result += Text16::Substring(source, Maths::ToInt(static_cast<double>(start) + length));
}

void PathUtilities::DeleteAllFiles(const std::filesystem::path& folder) { SrpEngine::FilesUtility::DeleteDirectory(folder, false); }

std::string PathUtilities::GetHierarchyName(const Transform& transform) {
    const std::string& name = transform.sceneObject->name;
    // Climbs to the topmost parent by recursion, then appends the names on the way back down.
    return transform.GetParent() ? GetHierarchyName(*transform.GetParent()) + "/" + name : name;
}

} // namespace Client
