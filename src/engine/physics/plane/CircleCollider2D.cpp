/*
 * Turns offset and radius into a world area with a single corner, which the overlap test takes as
 * round.
 */
#include "engine/physics/plane/CircleCollider2D.h"

namespace Engine {

ENGINE_DESCRIBE(CircleCollider2D) { type.Field("offset", &CircleCollider2D::offset).Field("radius", &CircleCollider2D::radius); }

Collider2D::Area CircleCollider2D::GetArea() const {
    const Vector3 middle = transform->TransformPoint({offset.x, offset.y, 0}), scale = transform->GetLossyScale();
    // Scale (2, -3) and radius 0.5 give 0.5 * 3 = 1.5; without `abs` a mirrored object could get a
    // negative radius.
    return {{Vector2{middle.x, middle.y}}, 1, radius * std::max(std::abs(scale.x), std::abs(scale.y))};
}

} // namespace Engine
