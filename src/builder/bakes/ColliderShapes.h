#pragma once

#include "builder/bakes/Bake.h"

namespace Engine {
class Collider;
}

namespace Builder {

// What a collider is made of, where it stands.
struct ColliderShape {
    Collider* collider;
    bool isFilled = false;        // inside, too: boxes, spheres and capsules
    std::vector<Vector3> corners; // three a triangle, round to the right as seen from the front
    Vector3 low, high;            // the box around them

    // Of all that stand still and hold others up.
    static std::vector<ColliderShape> FindAll(const FinishedScene& scene);
};

} // namespace Builder
