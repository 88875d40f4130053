#pragma once

#include "engine/platform/StartOptions.h"

namespace Client {

// The complete client. `main` runs it, and so do tests that play the game.
struct Game {
    // Starts the game up to the first scene, whose objects are then awake. False, and a log line, if there is no scene. Always call `End`.
    static bool Start(const Engine::StartOptions& options);
    // Calls the last callbacks, closes scenes, saves preferences, and ends everything in reverse order.
    static void End();
};

} // namespace Client
