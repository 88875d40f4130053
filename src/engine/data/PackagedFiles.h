#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace Engine {

// The files that ship with the client, below one folder. A path may be relative to that folder or absolute. On a
// device they lie within the application's package, so whatever reads one in place takes it from `Open`.
struct PackagedFiles {
    struct OpenFile {
        int handle; // whoever opens closes it
        uint64_t offset, length;
    };

    static inline std::filesystem::path folder; // the client names it as it starts

    static bool Exists(const std::string& path);                     // a file or a folder
    static std::string Read(const std::string& path);                // raises if there is none, as `Open`
    static std::vector<std::string> List(const std::string& folder); // names of files and folders, in order; empty for a missing folder
    static OpenFile Open(const std::string& path);
};

} // namespace Engine
