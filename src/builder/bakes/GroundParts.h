#pragma once

#include "builder/bakes/GroundSquare.h"

namespace Builder {

// The roles of a scene's colliders for walkers.
struct GroundParts {
    std::array<std::vector<GroundPart>, 2> planes;      // the ground, and what one walks on above it
    Vector3 low = Vector3::one * INFINITY, high = -low; // of all that can be ground

    explicit GroundParts(const std::vector<ColliderShape>& shapes);
};

} // namespace Builder
