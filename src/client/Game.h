#pragma once

#include "engine/platform/StartOptions.h"

namespace Client {

// The whole client, put together. `main` drives it, and so do tests that play.
struct Game {
    // Up to the first scene, whose objects are awake then. False if there is none, which is logged. `End` is due all the same.
    static bool Start(const Engine::StartOptions& options);
    // Last callbacks, scenes, preferences, and what was started goes in reverse order.
    static void End();
};

} // namespace Client
