#pragma once

#include "engine/physics/plane/Collider2D.h"

namespace Engine {

// Only answers whether a point is in it, and meets no other area.
class PolygonCollider2D final : public Collider2D {
    ENGINE_TYPE(PolygonCollider2D, Collider2D)

public:
    std::vector<Vector2> points; // its corners, as the object sees them

    bool OverlapPoint(const Vector2& point) const; // in the world
};

} // namespace Engine
