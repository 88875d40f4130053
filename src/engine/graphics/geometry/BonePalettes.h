#pragma once

#include "engine/graphics/geometry/Skinning.h"

namespace Engine {

// The bone matrices of this frame's figures, in a texture that the vertex stage reads.
struct BonePalettes {
    static uint32_t Add(size_t bones);     // returns the number of the first matrix
    static BoneMatrix* At(uint32_t first); // to be written before the upload; good until the next `Add`
    static void Upload();                  // all that were added since the last time
    static void EndFrame();

    static inline uint64_t round = 0; // raised when figures may have moved, so that each needs a new one
};

} // namespace Engine
