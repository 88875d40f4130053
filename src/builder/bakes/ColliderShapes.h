#pragma once

#include "builder/bakes/Bake.h"

namespace Builder {

// What a collider is made of, where it stands.
struct ColliderShape {
    Component* owner;             // a collider, or land, which has one as soon as it is shown
    bool isFilled = false;        // inside, too: boxes, spheres and capsules
    std::vector<Vector3> corners; // three a triangle, round to the right as seen from the front
    Vector3 low, high;            // the box around them

    // Of all that stand still and hold others up.
    static std::vector<ColliderShape> FindAll(const FinishedScene& scene);
};

} // namespace Builder
