#pragma once

namespace Engine {

// The steps that screens take in a frame.
struct UiSystem {
    static void FollowScreen();   // in `Input`, once the window has its size
    static void BeforeLate();     // first in the phase `Late`, in which lists and others measure: a layout, then scroll views move
    static void UpdateCanvases(); // in `AfterLate`: sizes, layouts, meshes, batches
    static void DrawOverlays();   // in `Render`, behind the cameras
};

} // namespace Engine
