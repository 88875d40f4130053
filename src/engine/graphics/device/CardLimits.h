#pragma once

namespace Engine {

// What the card can do besides what every one can: kernels, readback, instances, copies.
struct CardLimits {
    struct GroupSize {
        int x, y, z, total;
    };
    static GroupSize GetMaxComputeGroupSize();
    static int GetComputeBuffers(); // storage blocks that a kernel may have
    static int GetVertexBuffers();  // the same for a vertex stage

    static constexpr bool supportsAsyncCompute = false;
    // Targets that are not loaded or stored save time. For tests: off, as no driver tells.
    static inline bool usesLoadStoreActions = false;
};

} // namespace Engine
