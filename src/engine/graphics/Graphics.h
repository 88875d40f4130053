#pragma once

#include "engine/graphics/device/CardMemory.h"

namespace Engine {

class Texture;

// Work for the card that belongs to no camera.
struct Graphics {
    // One level of one slice, as far as it fits. On the card; both store their pixels alike.
    static void CopyTexture(Texture& from, int fromSlice, int fromMip, Texture& to, int toSlice, int toMip);
    static size_t AllocatedBytes() { return CardMemory::bytes; } // our textures and buffers
};

} // namespace Engine
