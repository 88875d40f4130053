#pragma once

#include "engine/scene/Transform.h"

class btCollisionObject;
class btCollisionShape;

namespace Engine {

class PhysicsMaterial;
class Rigidbody;
struct RaycastHit;

// A shape that rays meet, on which bodies come to rest or, as a trigger, which notes its visitors.
class Collider : public Component {
    ENGINE_TYPE(Collider, Component)

public:
    Collider();
    ~Collider() override;

    bool GetEnabled() const { return enabled; }
    void SetEnabled(bool on);
    bool IsSwitchedOn() const override { return enabled; }
    bool GetIsTrigger() const { return isTrigger; }
    void SetIsTrigger(bool on);

    // The first two use a material that colliders share, the others one for this collider alone, at first a copy. Null acts as a new one.
    PhysicsMaterial* GetSharedMaterial() const { return sharedMaterial.Get(); }
    void SetSharedMaterial(PhysicsMaterial* material);
    PhysicsMaterial* GetMaterial();
    void SetMaterial(PhysicsMaterial* material);

    Rigidbody* GetAttachedRigidbody() const { return body; }             // to whose shape it belongs; null while it is off
    Bounds GetBounds() const;                                            // empty while it is off
    bool Raycast(const Ray& ray, RaycastHit& hit, float distance) const; // meets this one alone, trigger or not
    Vector3 ClosestPoint(const Vector3& point) const;                    // a point inside stays, and so it does while this is off
    Vector3 ClosestPoint(const Vector3& point, const Vector3& position, const Quaternion& rotation) const; // as if it were there

    // For this folder. The first returns null while it is off.
    btCollisionObject* GetObject() const { return object.get(); }
    std::unique_ptr<btCollisionShape> CopyShape();
    void FindBody();
    void Follow(); // its transform

protected:
    // Makes the shape at this scale, and sets `middle` to its place as seen from the object. Null if there is nothing to meet.
    virtual std::unique_ptr<btCollisionShape> MakeShape(const Vector3& scale, Vector3& middle) = 0;
    virtual Quaternion GetShapeRotation() const { return transform->GetRotation(); }
    virtual bool IsVisitor() const { return body; }
    void Renew(); // after each change of what the shape is made from

private:
    bool enabled = true;
    bool isTrigger = false;
    Ref<PhysicsMaterial> sharedMaterial;
    bool ownsMaterial = false;

    Vector3 scale, middle;
    std::unique_ptr<btCollisionShape> shape;
    std::unique_ptr<btCollisionObject> object;
    Rigidbody* body = nullptr;

    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    void OnParentChanged() override { FindBody(); }
    void Leave();
    bool Place();
};

} // namespace Engine
