/*
 * Holds a box by its centre and full edge lengths, by default a unit cube, and changes them
 * through setters so that each change also renews the collider.
 */
#pragma once

#include "engine/physics/colliders/Collider.h"

namespace Engine {

class BoxCollider final : public Collider {
    ENGINE_TYPE(BoxCollider, Collider)

public:
    const Vector3& GetCenter() const { return center; }
    void SetCenter(const Vector3& point);
    const Vector3& GetSize() const { return size; }
    void SetSize(const Vector3& edges);

private:
    Vector3 center, size = Vector3::one;

    std::unique_ptr<btCollisionShape> MakeShape(const Vector3& scale, Vector3& middle) override;
};

} // namespace Engine
