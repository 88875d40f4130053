#pragma once

namespace Engine {

// The steps that screens take in a frame.
struct UiSystem {
    static void BeforeLate();     // first in the phase `Late`
    static void UpdateCanvases(); // in `AfterLate`: sizes, layouts, meshes, batches
    static void DrawOverlays();   // in `Render`, behind the cameras
};

} // namespace Engine
