#pragma once

#include "engine/graphics/renderers/Renderer.h"

namespace Engine {

// How one view draws a renderer, where that differs from what the renderer itself says.
struct ViewChoice {
    uint32_t withoutLayers = 0, withLayers = 0; // taken out of its `renderingLayerMask`, then added
    WeakRef<Mesh> mesh;                         // a reduced one. Bones move it by the bindposes of the renderer's own
    WeakRef<Material> material;                 // in the first slot
    int lightmapIndex = -1;                     // these two count with the mesh
    Vector4 lightmapScaleOffset = {1, 1, 0, 0};
};

// What was decided for a single view: what it need not draw, or draws with less detail. It is decided again for each picture, before its
// camera culls. The renderers themselves don't change, so other cameras, mirrors, photos and copies are not affected.
class ViewChoices {
public:
    ViewChoice& For(const Renderer& renderer); // good until the next call. The renderer must be enabled
    const ViewChoice* Find(const Renderer& renderer) const;
    void Clear();

    static uint32_t LayersOf(const Renderer& renderer, const ViewChoice* choice) {
        const uint32_t own = renderer.GetDrawnLayers();
        return choice ? (own & ~choice->withoutLayers) | choice->withLayers : own;
    }

private:
    struct Entry {
        const Renderer* renderer; // another one may have come into its slot since
        ViewChoice choice;
    };
    std::vector<Entry> entries;
    std::vector<uint32_t> places; // by the renderer's slot, from 1 on; 0: nothing was decided
};

} // namespace Engine
