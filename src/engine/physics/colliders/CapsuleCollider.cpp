/*
 * Turns a radius, a full height and an axis into one of Bullet's three capsule shapes, after
 * applying the scale. The setters store their value and then call for renewal.
 */
#include "engine/physics/colliders/CapsuleCollider.h"

#include <btBulletCollisionCommon.h>

namespace Engine {

ENGINE_DESCRIBE(CapsuleCollider) {
    type.Field("center", &CapsuleCollider::center)
        .Field("radius", &CapsuleCollider::radius)
        .Field("height", &CapsuleCollider::height)
        .Field("direction", &CapsuleCollider::direction);
}

void CapsuleCollider::SetCenter(const Vector3& point) {
    center = point;
    Renew();
}

void CapsuleCollider::SetRadius(float length) {
    radius = length;
    Renew();
}

void CapsuleCollider::SetHeight(float length) {
    height = length;
    Renew();
}

void CapsuleCollider::SetDirection(int axis) {
    direction = axis;
    Renew();
}

std::unique_ptr<btCollisionShape> CapsuleCollider::Make(float radius, float height, int axis, const Vector3& scale) {
    const float scales[] = {std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)};
    // Any other number gets the nearest axis, as it is an index below.
    axis = std::clamp(axis, 0, 2);
    const float wide = std::abs(radius) * std::max(scales[(axis + 1) % 3], scales[(axis + 2) % 3]);
    // Bullet wants the height without the round ends. Radius 0.5 and height 2 along y at scale
    // (1,2,3) give a radius of 1.5 and 4 - 3 = 1 between the ends; at (3,1,1) nothing is left,
    // which makes a sphere.
    const float straight = std::max(std::abs(height) * scales[axis] - 2 * wide, 0.0f);
    if (axis == 0) return std::make_unique<btCapsuleShapeX>(wide, straight);
    if (axis == 2) return std::make_unique<btCapsuleShapeZ>(wide, straight);
    return std::make_unique<btCapsuleShape>(wide, straight);
}

std::unique_ptr<btCollisionShape> CapsuleCollider::MakeShape(const Vector3& scale, Vector3& middle) {
    middle = Maths::Scale(center, scale);
    return Make(radius, height, direction, scale);
}

} // namespace Engine
