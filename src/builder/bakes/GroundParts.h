#pragma once

#include "builder/bakes/GroundSquare.h"

namespace Builder {

// What a scene's colliders are for those who walk.
struct GroundParts {
    std::array<std::vector<GroundPart>, 2> planes;      // the ground, and what one walks on above it
    Vector3 low = Vector3::one * INFINITY, high = -low; // of all that can be ground

    explicit GroundParts(const std::vector<ColliderShape>& shapes);
};

} // namespace Builder
