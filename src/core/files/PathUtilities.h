#pragma once

#include "core/files/MD5.h"
#include "engine/scene/Transform.h"

#include <filesystem>

namespace Client {

struct PathUtilities {
    static std::string ToUrl(std::string_view path);                          // "/" for every "\"
    static std::string FileToAssetPath(std::string_view path);                // below the content root: "Assets/..."
    static std::string AssetToFilePath(std::string_view path);                // back, with a "\" for every "/"
    static std::string Open(std::string_view first, std::string_view second); // joined by one "/"
    static std::string_view RemoveEndSeparators(std::string_view path);
    static std::string_view RemoveStartSeparators(std::string_view path);
    static std::string_view MoveUp(std::string_view path);             // "a/b/c/": "a/b"
    static std::string_view GetFirstFolder(std::string_view path);     // "/a/b": "a"
    static std::string_view SkipFirstFolder(std::string_view path);    // "/a/b": "/b"
    static std::string_view RemoveAllExtension(std::string_view text); // "name.tar.gz": "name"

    // Start and length count UTF-16 units.
    static std::string ReplaceByIndex(std::string_view source, std::string_view replace, int start, int length);

    static std::string GetTextHash(std::string_view text) { return MD52::GetMD5(text); }

    static void DeleteAllFiles(const std::filesystem::path& folder); // and all sub-folders; the folder itself stays

    // "root/arm/hand"
    static std::string GetHierarchyName(const Transform& transform);
    static std::string GetSceneObjectHierarchyPath(const SceneObject& object) { return GetHierarchyName(*object.transform); }
};

} // namespace Client
