/*
 * Keeps a Bullet collision object in the physics world while the collider is awake. Renew builds
 * it from the shape that the derived class makes at the current scale, and Leave takes it out
 * again; a change of shape, trigger state or body goes through these two. Follow has a shorter way
 * for a transform whose scale is unchanged: it only sets a new pose.
 */
#include "engine/physics/colliders/Collider.h"

#include "engine/physics/Casts.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/ShapeQueries.h"
#include "engine/physics/Triggers.h"
#include "engine/physics/colliders/PhysicsMaterial.h"
#include "engine/scene/Instantiate.h"

#include <btBulletDynamicsCommon.h>

namespace Engine {

ENGINE_DESCRIBE(Collider) {
    type.Field("enabled", &Collider::enabled).Field("isTrigger", &Collider::isTrigger).Field("sharedMaterial", &Collider::sharedMaterial);
}

// The middle is scaled already but not turned, so the pose turns it: at position (1, 0, 0) with
// half a turn about z, a middle of (0, 2, 0) gives the origin (1, -2, 0).
static btTransform PoseOf(const Vector3& position, const Quaternion& rotation, const Vector3& middle) {
    btTransform pose = ToBullet(position, rotation);
    pose.setOrigin(pose * ToBullet(middle));
    return pose;
}

Collider::Collider() = default;
Collider::~Collider() = default;

void Collider::SetEnabled(bool on) {
    enabled = on;
    ApplySwitch();
}

void Collider::SetIsTrigger(bool on) {
    isTrigger = on;
    // The group given to PhysicsWorld::Add depends on this flag, so the object must be added anew.
    Renew();
}

// The nearest body at or above the object.
static Rigidbody* BodyOf(const Transform& transform) {
    for (const Transform* ancestor = &transform; ancestor; ancestor = ancestor->GetParent())
        if (auto* body = ancestor->GetComponent<Rigidbody>(); body && body->IsIn()) return body;
    return nullptr;
}

void Collider::OnEnable() {
    transform->Watch(true); // for good: others of the object may need it, and it costs next to nothing
    body = BodyOf(*transform);
    Renew();
}

void Collider::OnDisable() {
    Leave();
    body = nullptr;
}

void Collider::OnDestroy() { Triggers::Forget(*this); }

void Collider::FindBody() {
    Rigidbody* found = IsAwake() ? BodyOf(*transform) : nullptr;
    if (found == body) return;
    // Must run before the body changes: it tells the old body of the loss, and IsVisitor by
    // default depends on the body.
    Leave();
    body = found;
    Renew();
}

void Collider::Leave() {
    if (object) {
        PhysicsWorld::Remove(*object);
        if (IsVisitor()) Triggers::RemoveVisitor(*this);
        if (body) body->ShapeChanged();
    }
    // The object points to the shape, so it goes first.
    object.reset();
    shape.reset();
}

void Collider::Renew() {
    if (!IsAwake()) return;
    Leave();
    scale = transform->GetLossyScale();
    shape = MakeShape(scale, middle);
    if (!shape) return;
    object = std::make_unique<btCollisionObject>();
    object->setCollisionShape(shape.get());
    object->setUserPointer(this);
    object->forceActivationState(ISLAND_SLEEPING); // Otherwise Bullet recomputes its bounds in every step.
    if (shape->isConcave()) object->setCollisionFlags(object->getCollisionFlags() | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK);
    if (!Place()) return Leave();
    // Only a convex shape counts as part of a body; a concave one that is no trigger is added as
    // Solid even below a body.
    const bool isPart = body && !shape->isConcave();
    PhysicsWorld::Add(*object, isTrigger || isPart ? PhysicsWorld::Carried : PhysicsWorld::Solid);
    if (IsVisitor()) Triggers::AddVisitor(*this);
    if (body) body->ShapeChanged();
}

// False if place or size are no numbers: such a box would hide others in the world's tree.
bool Collider::Place() {
    object->setWorldTransform(PoseOf(transform->GetPosition(), GetShapeRotation(), middle));
    btVector3 min, max;
    shape->getAabb(object->getWorldTransform(), min, max);
    // Squares cannot cancel each other out, so a single infinite or undefined coordinate spoils
    // the sum.
    return std::isfinite(min.length2() + max.length2());
}

void Collider::Follow() {
    const Vector3 now = transform->GetLossyScale();
    // Without an object this tries again, so a collider that Place once refused can come back when
    // its transform changes.
    if (!object || Maths::Distance(now, scale) > 1e-5f * scale.Magnitude()) return Renew(); // turning alone changes the last digits
    if (Place())
        PhysicsWorld::Move(*object);
    else
        Leave();
}

std::unique_ptr<btCollisionShape> Collider::CopyShape() {
    // The copy uses the scale of the current shape, not that of the transform, and leaves the
    // member `middle` alone.
    Vector3 same;
    return object ? MakeShape(scale, same) : nullptr;
}

// Material.

void Collider::SetSharedMaterial(PhysicsMaterial* material) {
    sharedMaterial = material;
    ownsMaterial = false;
}

PhysicsMaterial* Collider::GetMaterial() {
    // Only the first call copies; SetSharedMaterial clears the flag, after which the next call
    // copies again.
    if (!std::exchange(ownsMaterial, true)) sharedMaterial = sharedMaterial ? Instantiate(sharedMaterial) : New<PhysicsMaterial>();
    return sharedMaterial.Get();
}

void Collider::SetMaterial(PhysicsMaterial* material) {
    sharedMaterial = material;
    ownsMaterial = true;
}

// Queries.

Bounds Collider::GetBounds() const {
    PhysicsWorld::Sync();
    if (!object) return {};
    btVector3 min, max;
    shape->getAabb(object->getWorldTransform(), min, max);
    return Bounds::FromMinMax(FromBullet(min), FromBullet(max));
}

bool Collider::Raycast(const Ray& ray, RaycastHit& hit, float distance) const {
    PhysicsWorld::Sync();
    return object && Casts::Hit(*object, ray, distance, hit);
}

Vector3 Collider::ClosestPoint(const Vector3& point) const { return ClosestPoint(point, transform->GetPosition(), GetShapeRotation()); }

// Replaces the pose alone: size and middle stay those of the current shape, and the object in the
// world does not move.
Vector3 Collider::ClosestPoint(const Vector3& point, const Vector3& position, const Quaternion& rotation) const {
    PhysicsWorld::Sync();
    return object ? FromBullet(ShapeQueries::ClosestPoint(*shape, PoseOf(position, rotation, middle), ToBullet(point))) : point;
}

} // namespace Engine
