#pragma once

namespace Client {

// The order in which things follow each other at the end of a frame. Types of components have no order otherwise. A type for which it
// matters states its turn. Its `OnLateFrame` then runs after all types without a turn, and after those with an earlier one:
//     static constexpr int lateTurn = LateTurn::Hair;
struct LateTurn {
    enum {
        Riders = 1, // go to their saddles
        Cameras,    // follow the one they look at
        Scripts,    // see where all these are
        Hair,       // swings
        Attached,   // what hangs on bones
        Shades,     // ghosts and blob shadows: what shows how all the others stand
        Names,      // what stands on the screen where somebody stands in the scene
    };
};

} // namespace Client
