#pragma once

#include "engine/graphics/renderers/Renderer.h"

#include <unordered_map>

namespace SrpEngine {

// Several systems switch the same renderer off, each for its own reason. The renderer is drawn while there is no reason left.
struct RendererVisibles {
    enum class RenderingReason {
        None = 0,
        Culling = 1,
        Anim = 2,
        Material = 3,
        Mesh = 4,
        MeshParticle = 5,
        Split = 6,
        PowerTesting = 7,
        OwnBoxes = 8, // in a single camera's picture
    };

    static void SetForceRenderingOff(Renderer* renderer, bool isForceRendererOff, RenderingReason reason);
    static bool IsSetForceReneringOff(const Renderer* renderer, RenderingReason reason);
    static void UnRegister(const Renderer* renderer); // before it is destroyed
    static void OnGameStop();                         // forgets all

private:
    struct Entry {
        WeakRef<Renderer> renderer;
        int reasons = 0; // 1 << reason each
    };
    static inline std::unordered_map<int, Entry> entries; // by instance id
    static constexpr size_t expectedCount = 10000;
    static inline size_t limit = expectedCount; // from which on dead ones are looked for
    static inline bool isWarmingLog = true;

    static void DropDead();
};

} // namespace SrpEngine
