#pragma once

#include <cstdint>

namespace Engine {

// What the process holds, in bytes.
struct MemoryFigures {
    static int64_t TotalReserved();
    static int64_t TotalAllocated();
    static int64_t GraphicsDriver(); // our textures and buffers; defined in the folder that has them

    static inline int64_t (*collected)() = nullptr; // the size of the scripts' heap; set by the client
    static int64_t CollectedUsed();
    static int64_t CollectedSize(); // the largest that has been seen
};

} // namespace Engine
