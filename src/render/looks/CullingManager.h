#pragma once

#include "engine/graphics/scene/Frustum.h"

namespace Kestrom {

class KestromRenderer;

// Leaves things out of a camera's picture by boxes of their own: for one camera at a time, from before it culls until it has drawn.
struct CullingManager {
    static void RegisterRenderer(KestromRenderer& renderer);
    static void UnregisterRenderer(KestromRenderer& renderer);

    static void CullingRenderers(const FrustumPlanes& planes); // switches those off of which no box is seen
    static void RestoreRenderers();
};

} // namespace Kestrom
