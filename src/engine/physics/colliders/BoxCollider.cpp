/*
 * Turns a centre and edge lengths into a Bullet box, with the setters storing the new value before
 * they call for renewal.
 */
#include "engine/physics/colliders/BoxCollider.h"

#include "engine/physics/PhysicsWorld.h"

#include <btBulletCollisionCommon.h>

namespace Engine {

ENGINE_DESCRIBE(BoxCollider) { type.Field("center", &BoxCollider::center).Field("size", &BoxCollider::size); }

void BoxCollider::SetCenter(const Vector3& point) {
    center = point;
    Renew();
}

void BoxCollider::SetSize(const Vector3& edges) {
    size = edges;
    Renew();
}

std::unique_ptr<btCollisionShape> BoxCollider::MakeShape(const Vector3& scale, Vector3& middle) {
    middle = Maths::Scale(center, scale);
    // Bullet takes positive half edges: size (1,1,1) at scale (2,-4,1) gives (1,2,0.5).
    return std::make_unique<btBoxShape>(ToBullet(Maths::Scale(size, scale)).absolute() / 2);
}

} // namespace Engine
