#pragma once

#include <span>
#include <string_view>

namespace Client {

// Everything that the program does for a subsystem, except for its steps of a frame. Each subsystem has one record in `Subsystems.cpp` and
// leaves out what it doesn't need.
struct Subsystem {
    std::string_view name; // which errors name

    void (*open)() = nullptr;   // before the first scene. What it raises ends the program
    void (*begin)() = nullptr;  // before the scripts of a game start
    void (*forget)() = nullptr; // releases everything that belongs to a game: at its restart and at the end
    void (*close)() = nullptr;  // at the end, when all have forgotten the game
    void (*module)() = nullptr; // adds its module to the render engine, which starts and stops it
};

// Calls all subsystems: `Open` and `Begin` in the order of their list, `Forget` and `Close` in reverse. If one fails to begin, forget or
// close, this is logged and the others go on.
struct Subsystems {
    static std::span<const Subsystem> All();

    static void Open();
    static void Begin();
    static void Forget();
    static void Close();
};

} // namespace Client
