#pragma once

#include "engine/scene/Transform.h"

#include <optional>

class btCollisionShape;
class btVector3;

namespace Engine {

class Collider;
class PhysicsMaterial;

// Lets its object fall, roll and be pushed. Its shape is made of the boxes, spheres and capsules at and below it, up to the next body;
// triangles there only hold up others. It comes to rest on all solid colliders but its own, whatever their layer.
class Rigidbody final : public Component {
    ENGINE_TYPE(Rigidbody, Component)

public:
    float mass = 1;
    float drag = 0; // part of its speed that it loses in a second
    bool useGravity = true;
    bool isKinematic = false; // goes where it is told, and pushes others aside
    bool freezeRotation = false;
    bool interpolate = false; // between two steps its transform is on the way; else it waits

    Rigidbody();
    ~Rigidbody() override;

    // The values of the last step. Setting the position moves the body at once, as writing the transform does.
    Vector3 GetPosition() const;
    void SetPosition(const Vector3& position);
    Quaternion GetRotation() const;
    void SetRotation(const Quaternion& rotation);
    Vector3 GetVelocity() const;
    void SetVelocity(const Vector3& speed);
    // These act in the next step. A move takes the whole step.
    void AddForce(const Vector3& force);
    Vector3 GetNextPosition() const { return nextPosition.value_or(GetPosition()); }
    void MovePosition(const Vector3& position) { nextPosition = position; }
    Quaternion GetNextRotation() const { return nextRotation.value_or(GetRotation()); }
    void MoveRotation(const Quaternion& rotation) { nextRotation = rotation; }
    void Sleep(); // until something touches it

    // For this folder.
    bool IsIn() const { return solid != nullptr; }
    const PhysicsMaterial* GetMaterial() const; // of its first part
    void ShapeChanged();
    void Follow(); // takes over the transform if somebody else has written it

    // Only the frame calls these.
    static void Step();
    static void ShowBetweenSteps();

private:
    struct Solid;

    std::unique_ptr<Solid> solid; // while it is enabled
    std::optional<Vector3> nextPosition;
    std::optional<Quaternion> nextRotation;
    bool hasComplained = false;

    void OnEnable() override;
    void OnDisable() override;
    void GatherParts();
    btCollisionShape& Join(btVector3& inertia);
    void Build();
    bool IsBuilt() const;
    void Prepare(double seconds);
    void Finish();
    void Write(); // the transform
    static void WriteTransforms();
    void Complain(const char* reason); // once
};

} // namespace Engine
