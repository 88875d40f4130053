#pragma once

#include "engine/physics/plane/Collider2D.h"

namespace Engine {

// Stays round: the larger scale counts.
class CircleCollider2D final : public Collider2D {
    ENGINE_TYPE(CircleCollider2D, Collider2D)

public:
    Vector2 offset;
    float radius = 0.5f;

    Area GetArea() const override;
};

} // namespace Engine
