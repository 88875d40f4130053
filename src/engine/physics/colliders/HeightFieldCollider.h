#pragma once

#include "engine/physics/colliders/Collider.h"

namespace Engine {

class HeightField;

// Ground from its object's place to the right and forwards, never turned or scaled. It keeps the heights that the field had when assigned.
class HeightFieldCollider final : public Collider {
    ENGINE_TYPE(HeightFieldCollider, Collider)

public:
    HeightField* GetHeightField() const { return heightField.Get(); }
    void SetHeightField(HeightField* field);

private:
    Ref<HeightField> heightField;
    Vector3 size;
    int resolution = 0;
    std::vector<float> heights;
    std::vector<bool> holes;
    bool isRead = false;

    void Read();
    std::unique_ptr<btCollisionShape> MakeShape(const Vector3& scale, Vector3& middle) override;
    Quaternion GetShapeRotation() const override { return Quaternion::identity; }
};

} // namespace Engine
