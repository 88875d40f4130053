#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace Engine {

// What `std::filesystem` lacks.
struct Files {
    static std::string Read(const std::filesystem::path& path); // raises if there is none

    // The files of a folder that fit the pattern, in order of their paths: "*" is any text, "?" one character. `deep` adds those of its
    // sub-folders.
    static std::vector<std::filesystem::path> List(const std::filesystem::path& folder, const std::string& pattern = "*",
                                                   bool deep = false);
    // Deletes a folder, or a file, with all that it holds, read-only files too. Links are deleted, but never what they lead to. Raises if
    // something can't be deleted, when the rest is gone.
    static void DeleteFolder(const std::filesystem::path& path);
    // Whether a name from outside can safely be joined to a folder: it is neither absolute nor has ".." parts.
    static bool IsSafeName(const std::filesystem::path& name);
    // The path as seen from the folder, after following links and "..". Empty unless it leads below the folder.
    static std::filesystem::path Below(const std::filesystem::path& folder, const std::filesystem::path& path);
};

} // namespace Engine
