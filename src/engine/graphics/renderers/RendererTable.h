#pragma once

#include "engine/graphics/renderers/Renderer.h"
#include "engine/graphics/scene/Frustum.h"

namespace Engine {

// The boxes of all enabled renderers in flat arrays by slot, as culling goes through them.
struct RendererTable {
    enum Flags : uint8_t { Changed = 1, Moving = 2 }; // the box must be computed again: once; each time

    std::array<std::vector<float>, 3> center, extents; // a free slot's box is nowhere
    std::vector<Renderer*> owner;                      // null: free

    size_t GetCount() const { return owner.size(); }
    Bounds At(size_t slot) const {
        return {{center[0][slot], center[1][slot], center[2][slot]}, {extents[0][slot], extents[1][slot], extents[2][slot]}};
    }

    // Returns for each slot whether its box lies wholly behind one of the planes. Good until the next call.
    const std::vector<uint8_t>& FindOutside(const FrustumPlanes& planes) const;

    static const RendererTable& Current();                                                                 // with the boxes as they are now
    static Bounds BoxOf(const Renderer& renderer) { return table.At(static_cast<size_t>(renderer.slot)); } // as it was then

private:
    friend class Renderer;

    std::vector<uint32_t> pose, version; // of the owner's transform, when its box was asked for
    std::vector<int32_t> mesh;           // id of the one that determines the box; 0 = none
    std::vector<uint8_t> flags;
    std::vector<int32_t> unused; // a heap: the lowest is given first

    static RendererTable table;

    int32_t Add(Renderer& renderer);
    void Remove(int32_t slot);
    void Refresh();
    void Put(size_t slot, const Bounds& box);
};

} // namespace Engine
