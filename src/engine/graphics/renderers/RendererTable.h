#pragma once

#include "engine/graphics/renderers/Renderer.h"
#include "engine/graphics/scene/Frustum.h"
#include "engine/platform/Time.h"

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

    static const RendererTable& Current();                 // brings the boxes up to date
    static const RendererTable& Latest() { return table; } // has the boxes as they were at the last call of `Current`
    static Bounds BoxOf(const Renderer& renderer) { return table.At(static_cast<size_t>(renderer.slot)); }
    // Returns the renderers that throw shadows into the planes. Good until the next camera culls; until then, asking again costs nothing.
    static std::span<Renderer* const> FindCasters(const FrustumPlanes& planes);

    // Returns whether a camera, mirror or shadow has shown it in the last ten frames. Not all of them draw in every frame.
    static bool IsDrawn(const Renderer& renderer);
    static void NoteDrawn(const Renderer& renderer) { table.drawnFrame[static_cast<size_t>(renderer.slot)] = Time::GetFrameCount(); }

private:
    friend class Renderer;

    std::vector<uint32_t> pose, version; // of the owner's transform, when its box was asked for
    std::vector<int32_t> mesh;           // id of the one that determines the box; 0 = none
    std::vector<uint8_t> flags;
    std::vector<int> drawnFrame; // the last frame that showed it
    uint32_t poseChanges = 0;    // `Poses::changes` at the last refresh
    std::vector<int32_t> unused; // a heap: the lowest is given first

    struct Casters {
        FrustumPlanes planes;
        std::vector<Renderer*> renderers;
    };
    std::vector<Casters> casters; // the first `casterCount` are valid, the others keep their memory for later
    size_t casterCount = 0;

    static RendererTable table;

    int32_t Add(Renderer& renderer);
    void Remove(int32_t slot);
    void Refresh();
    void Put(size_t slot, const Bounds& box);
};

} // namespace Engine
