#pragma once

#include "builder/bakes/Bake.h"

namespace Builder {

// The triangles of a collider, at its place in the scene.
struct ColliderShape {
    Component* owner;             // a collider, or land, which gets one when it is shown
    bool isFilled = false;        // solid: boxes, spheres and capsules
    std::vector<Vector3> corners; // three for each triangle, clockwise as seen from the front
    Vector3 low, high;            // the box around them

    // Returns the shapes of all colliders that stand still and can support others.
    static std::vector<ColliderShape> FindAll(const FinishedScene& scene);
};

} // namespace Builder
