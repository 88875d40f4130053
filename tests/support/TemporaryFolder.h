/*
 * Makes a new folder below the system's temporary one and removes it with all its content at the
 * end of its life.
 */
#pragma once

#include <filesystem>
#include <stdlib.h>

// A folder of its own for a test, gone afterwards.
struct TemporaryFolder {
    const std::filesystem::path path;

    TemporaryFolder() : path(Make()) {}
    ~TemporaryFolder() { std::filesystem::remove_all(path); }
    TemporaryFolder(const TemporaryFolder&) = delete;
    std::filesystem::path operator/(const std::filesystem::path& below) const { return path / below; }

private:
    static std::filesystem::path Make() {
        // `mkdtemp` replaces the six X in place, so it needs a string that it may change.
        std::string name = std::filesystem::temp_directory_path() / "testXXXXXX";
        return mkdtemp(name.data());
    }
};
