/*
 * Declares a collider whose centre and radius are given before scaling; its setters rebuild the
 * shape at once, while the inherited rotation turns the centre about the object.
 */
#pragma once

#include "engine/physics/colliders/Collider.h"

namespace Engine {

// Stays round: the largest scale counts.
class SphereCollider final : public Collider {
    ENGINE_TYPE(SphereCollider, Collider)

public:
    const Vector3& GetCenter() const { return center; }
    void SetCenter(const Vector3& point);
    float GetRadius() const { return radius; }
    void SetRadius(float length);

private:
    Vector3 center;
    float radius = 0.5f;

    std::unique_ptr<btCollisionShape> MakeShape(const Vector3& scale, Vector3& middle) override;
};

} // namespace Engine
