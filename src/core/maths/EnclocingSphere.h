#pragma once

#include "engine/object/Object.h"
#include "engine/object/maths/Vectors.h"

#include <span>

namespace SrpEngine {

struct EnclocingSphere {
    struct Sphere {
        Vector3 center;
        float radius = 0;
    };

    // The smallest sphere around points, larger by a hundred-thousandth.
    static Sphere GetEnclosingSphere(std::span<const Vector3> points);
};

} // namespace SrpEngine
