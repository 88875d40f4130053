#pragma once

#include <cstddef>

namespace Engine {

// What our textures and buffers take up on the card.
struct CardMemory {
    static inline size_t bytes = 0;
};

} // namespace Engine
