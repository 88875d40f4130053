#pragma once

#include "engine/physics/colliders/Collider.h"

namespace Engine {

// A figure that goes where it is told, as far as walls and ground let it: it slides along them and climbs steps and slopes. For all others
// it is an upright capsule.
class CharacterController final : public Collider {
    ENGINE_TYPE(CharacterController, Collider)

public:
    enum Contacts { Sides = 1, Above = 2, Below = 4 };

    float slopeLimit = 45; // degrees; steeper ground is a wall, and so is any above 84
    float stepOffset = 0.3f;

    const Vector3& GetCenter() const { return center; }
    void SetCenter(const Vector3& point);
    float GetRadius() const { return radius; }
    void SetRadius(float length);
    float GetHeight() const { return height; }
    void SetHeight(float length);

    int Move(const Vector3& way);                           // at once; returns where it was held up, and whether it stands
    const Vector3& GetVelocity() const { return velocity; } // of the last move

private:
    Vector3 center, velocity;
    float radius = 0.5f, height = 2; // the round ends belong to it

    std::unique_ptr<btCollisionShape> MakeShape(const Vector3& scale, Vector3& middle) override;
    Quaternion GetShapeRotation() const override { return Quaternion::identity; }
    bool IsVisitor() const override { return true; }
};

} // namespace Engine
