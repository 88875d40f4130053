#pragma once

namespace Engine {

// The numbers by which screens look and feel.
struct UiNumbers {
    static constexpr float pixelsPerUnit = 100;  // of sprites that appear in their own size
    static constexpr int canvasQueue = 3000;     // what canvases count as among renderers
    static constexpr int mostTiles = 16000;      // of one tiled image
    static constexpr float furthestEffect = 600; // in each direction
    static constexpr int mostLayoutRounds = 8;   // a frame, as new sizes ask for new layouts
    static constexpr int mostLayoutPasses = 3;   // over one root, as long as children change their own sizes
};

} // namespace Engine
