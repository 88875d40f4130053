/*
 * Describes a box by its four corners in the world's xy plane.
 */
#include "engine/physics/plane/BoxCollider2D.h"

namespace Engine {

ENGINE_DESCRIBE(BoxCollider2D) { type.Field("offset", &BoxCollider2D::offset).Field("size", &BoxCollider2D::size); }

Collider2D::Area BoxCollider2D::GetArea() const {
    const auto corner = [&](float x, float y) {
        // The transform is applied to each corner, so turning and scaling are included; z is
        // dropped afterwards.
        const Vector3 corner = transform->TransformPoint({offset.x + x * size.x / 2, offset.y + y * size.y / 2, 0});
        return Vector2{corner.x, corner.y};
    };
    return {{corner(-1, -1), corner(1, -1), corner(1, 1), corner(-1, 1)}, 4};
}

} // namespace Engine
