#pragma once

namespace Client {

// Who follows whom at the end of a frame. Types of components have no order among each other; those in whose way it matters state their
// turn, and run their `OnLateFrame` after all that have none and after the turns before it:
//     static constexpr int lateTurn = LateTurn::Hair;
struct LateTurn {
    enum {
        Riders = 1, // go to their saddles
        Cameras,    // follow the one they look at
        Hair,       // swings
        Attached,   // what hangs on bones
        Shades,     // ghosts and blob shadows: what shows how all the others stand
        Names,      // what stands on the screen where somebody stands in the scene
    };
};

} // namespace Client
