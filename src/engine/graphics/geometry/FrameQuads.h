#pragma once

#include "engine/graphics/device/Draw.h"
#include "engine/object/maths/Color.h"
#include "engine/object/maths/Vectors.h"

namespace Engine {

// Shaders read the default of all other inputs.
struct QuadCorner {
    Vector3 position;
    Color32 color;
    Vector2 uv;
};

// Rectangles for one frame, such as particles, added in runs. Each has 4 corners, clockwise from the lower left one. They stay until the
// frame ends.
struct FrameQuads {
    static uint32_t Add(size_t count);   // adds a run and returns its number
    static QuadCorner* At(uint32_t run); // to be written before the upload; good until the next `Add`
    static void Upload();                // all runs that were added since the last time
    static Geometry Of(uint32_t run, uint32_t count);
    // Adds the next quads to the first ones if they lie directly behind them. Returns whether they do.
    static bool Join(Geometry& quads, const Geometry& next);
    static void EndFrame();
};

} // namespace Engine
