#pragma once

#include "engine/physics/colliders/Collider.h"

namespace Engine {

// A cylinder with round ends, which belong to its height. Its height follows the scale of its axis, its radius the larger other one.
class CapsuleCollider final : public Collider {
    ENGINE_TYPE(CapsuleCollider, Collider)

public:
    const Vector3& GetCenter() const { return center; }
    void SetCenter(const Vector3& point);
    float GetRadius() const { return radius; }
    void SetRadius(float length);
    float GetHeight() const { return height; }
    void SetHeight(float length);
    int GetDirection() const { return direction; }
    void SetDirection(int axis);

    // Makes such a shape for other colliders that are capsules.
    static std::unique_ptr<btCollisionShape> Make(float radius, float height, int axis, const Vector3& scale);

private:
    Vector3 center;
    float radius = 0.5f, height = 2;
    int direction = 1; // 0 along x, 1 y, 2 z

    std::unique_ptr<btCollisionShape> MakeShape(const Vector3& scale, Vector3& middle) override;
};

} // namespace Engine
