#pragma once

#include <filesystem>
#include <span>
#include <string>
#include <vector>

namespace Engine {

// client [FOLDER] [--data DIR] [--set name=value]... [--frames N]
struct StartOptions {
    std::filesystem::path package;     // the packaged files; else `package` beside the program
    std::filesystem::path data;        // the persistent folder; else the user's
    std::vector<std::string> settings; // "name=value", over those of files
    int frames = 0;                    // quits after this many, unless 0

    static StartOptions Parse(std::span<const char* const> arguments); // without the program's name; raises at what it does not know
};

} // namespace Engine
