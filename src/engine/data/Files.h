#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace Engine {

// What `std::filesystem` lacks.
struct Files {
    static std::string Read(const std::filesystem::path& path); // raises if there is none

    // The files of a folder, "*.lua" say, in order of their paths; with those of its sub-folders, if it shall go deep.
    static std::vector<std::filesystem::path> List(const std::filesystem::path& folder, const std::string& pattern = "*",
                                                   bool deep = false);
    // With all that it holds, read-only files too. Of links the links themselves go, never what they lead to.
    static void DeleteFolder(const std::filesystem::path& path);
    // A name from outside that can be joined to a folder: it is neither absolute nor has ".." parts.
    static bool IsSafeName(const std::filesystem::path& name);
    // Where a path leads, as seen from the folder, without links and ".."; empty unless that is below it.
    static std::filesystem::path Below(const std::filesystem::path& folder, const std::filesystem::path& path);
    // In steps of 100 ns since 1601; 0 if there is no such file.
    static int64_t WriteTime(const std::filesystem::path& path);
};

} // namespace Engine
