#pragma once

#include "engine/scene/Transform.h"

namespace Engine {

// An area in the plane of its object.
class PolygonCollider2D : public Behaviour {
    ENGINE_TYPE(PolygonCollider2D, Behaviour)

public:
    std::vector<Vector2> points; // its corners, as the object sees them

    bool OverlapPoint(const Vector2& point) const; // in the world
};

} // namespace Engine
