/*
 * Tests a sphere against another sphere or a box by comparing squared distances, which needs no
 * square root.
 */
#pragma once

#include "engine/object/Object.h"
#include "engine/object/maths/Bounds.h"

namespace Kestrom {

struct SphereBounds {
    Vector3 Center;
    float Radius = 0;

    // True even if they only touch.
    bool Intersects(const SphereBounds& other) const {
        const float reach = Radius + other.Radius;
        return (Center - other.Center).SqrMagnitude() <= reach * reach;
    }
    bool Intersects(const Bounds& box) const {
        // Clamps the centre into the box. A centre inside stays as it is, at distance 0.
        const Vector3 nearest = Maths::Max(box.GetMin(), Maths::Min(box.GetMax(), Center));
        return (Center - nearest).SqrMagnitude() <= Radius * Radius;
    }
};

} // namespace Kestrom
