#pragma once

#include "engine/graphics/device/Draw.h"
#include "engine/object/maths/Color.h"
#include "engine/object/maths/Vectors.h"

namespace Engine {

struct FrameVertex {
    Vector3 position, normal = Vector3::forward;
    Color32 color = {255, 255, 255, 255};
    Vector2 uv0;
};

// Vertices that are made again in every frame: lines, sprites. They stay until the frame ends.
struct FrameVertices {
    static uint32_t Add(size_t count);    // adds a run and returns its number
    static FrameVertex* At(uint32_t run); // to be written before the upload; good until the next `Add`
    static void Upload();                 // all runs that were added since the last time
    // Each vertex from the third on makes a triangle with the two before it.
    static Geometry Strip(uint32_t run, uint32_t count);
    static void EndFrame();
};

} // namespace Engine
