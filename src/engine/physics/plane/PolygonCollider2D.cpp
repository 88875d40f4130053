#include "engine/physics/plane/PolygonCollider2D.h"

namespace Engine {

ENGINE_DESCRIBE(PolygonCollider2D) { type.Field("points", &PolygonCollider2D::points); }

// Inside if a line from there to the right crosses an odd number of sides.
bool PolygonCollider2D::OverlapPoint(const Vector2& point) const {
    const Vector3 local = transform->InverseTransformPoint({point.x, point.y, transform->GetPosition().z});
    bool isInside = false;
    for (size_t i = 0, last = points.size() - 1; i < points.size(); last = i++) {
        const Vector2 &a = points[i], &b = points[last];
        if ((a.y > local.y) != (b.y > local.y) && local.x < a.x + (b.x - a.x) * (local.y - a.y) / (b.y - a.y)) isInside = !isInside;
    }
    return isInside;
}

} // namespace Engine
