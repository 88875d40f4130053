/*
 * Makes a Bullet sphere from centre and radius, and renews it when either is set.
 */
#include "engine/physics/colliders/SphereCollider.h"

#include <btBulletCollisionCommon.h>

namespace Engine {

ENGINE_DESCRIBE(SphereCollider) { type.Field("center", &SphereCollider::center).Field("radius", &SphereCollider::radius); }

void SphereCollider::SetCenter(const Vector3& point) {
    center = point;
    Renew();
}

void SphereCollider::SetRadius(float length) {
    radius = length;
    Renew();
}

std::unique_ptr<btCollisionShape> SphereCollider::MakeShape(const Vector3& scale, Vector3& middle) {
    // The centre follows each axis, the radius only the largest: radius 0.5 at scale (1, -3, 2)
    // becomes 1.5.
    middle = Maths::Scale(center, scale);
    return std::make_unique<btSphereShape>(std::abs(radius) * std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)}));
}

} // namespace Engine
