#include "engine/physics/PhysicsWorld.h"

#include "engine/physics/EdgeContacts.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/colliders/Collider.h"
#include "engine/physics/colliders/PhysicsMaterial.h"

#include <btBulletDynamicsCommon.h>

namespace Engine {

namespace {

// None for a collider.
const Rigidbody* OwnerOf(const btCollisionObject& object) {
    return btRigidBody::upcast(&object) ? static_cast<const Rigidbody*>(object.getUserPointer()) : nullptr;
}

template <auto Rule> btScalar Combine(const btCollisionObject* a, const btCollisionObject* b) {
    const auto material = [](const btCollisionObject& object) {
        const Rigidbody* body = OwnerOf(object);
        return body ? body->GetMaterial() : PhysicsWorld::ColliderOf(object).GetSharedMaterial();
    };
    return Rule(material(*a), material(*b));
}

// Bodies do not meet their own colliders.
struct Filter final : btOverlapFilterCallback {
    static const Rigidbody* BodyOf(const btBroadphaseProxy& proxy) {
        const auto& object = *static_cast<btCollisionObject*>(proxy.m_clientObject);
        const Rigidbody* body = OwnerOf(object);
        return body ? body : PhysicsWorld::ColliderOf(object).GetAttachedRigidbody();
    }
    bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override {
        const bool meet = a->m_collisionFilterGroup & b->m_collisionFilterMask && b->m_collisionFilterGroup & a->m_collisionFilterMask;
        return meet && BodyOf(*a) != BodyOf(*b);
    }
};

struct World {
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase boxes;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld world{&dispatcher, &boxes, &solver, &configuration};
    Filter filter;

    World() {
        world.setForceUpdateAllAabbs(false);
        boxes.getOverlappingPairCache()->setOverlapFilterCallback(&filter);
        EdgeContacts::Install();
        gCalculateCombinedFrictionCallback = &Combine<&PhysicsMaterial::CombineFriction>;
        gCalculateCombinedRestitutionCallback = &Combine<&PhysicsMaterial::CombineBounciness>;
    }
};

} // namespace

btDiscreteDynamicsWorld& PhysicsWorld::Get() {
    static World& world = *new World; // colliders may end with the program
    return world.world;
}

// Else what rests on something that goes away would hang in the air.
static void WakeAround(const btCollisionObject& object) {
    struct Waker final : btBroadphaseAabbCallback {
        bool process(const btBroadphaseProxy* proxy) override {
            if (proxy->m_collisionFilterGroup == PhysicsWorld::Body) static_cast<btCollisionObject*>(proxy->m_clientObject)->activate();
            return true;
        }
    } waker;
    btDiscreteDynamicsWorld& world = PhysicsWorld::Get();
    const btBroadphaseProxy* box = object.getBroadphaseHandle();
    if (box && box->m_collisionFilterGroup != PhysicsWorld::Carried && world.getNonStaticRigidBodies().size())
        world.getBroadphase()->aabbTest(box->m_aabbMin, box->m_aabbMax, waker);
}

void PhysicsWorld::Add(btCollisionObject& object, Group group) {
    Get().addCollisionObject(&object, group, group == Solid ? Body : 0);
    WakeAround(object);
}

void PhysicsWorld::Move(btCollisionObject& object) {
    WakeAround(object);
    Get().updateSingleAabb(&object);
    WakeAround(object);
}

void PhysicsWorld::Remove(btCollisionObject& object) {
    WakeAround(object);
    Get().removeCollisionObject(&object);
}

Collider& PhysicsWorld::ColliderOf(const btCollisionObject& object) { return *static_cast<Collider*>(object.getUserPointer()); }

void PhysicsWorld::Sync() {
    for (const uint32_t slot : Transform::TakeMoved())
        for (const Ref<Component>& component : Transform::Of(slot)->sceneObject->Components()) {
            if (auto* collider = Cast<Collider>(component.Get()))
                collider->Follow();
            else if (auto* body = Cast<Rigidbody>(component.Get()))
                body->Follow();
        }
}

btVector3 ToBullet(const Vector3& vector) { return {vector.x, vector.y, vector.z}; }
btTransform ToBullet(const Vector3& position, const Quaternion& rotation) {
    return btTransform(btQuaternion(rotation.x, rotation.y, rotation.z, rotation.w), ToBullet(position));
}
Quaternion FromBullet(const btQuaternion& turn) {
    return {static_cast<float>(turn.x()), static_cast<float>(turn.y()), static_cast<float>(turn.z()), static_cast<float>(turn.w())};
}
Vector3 FromBullet(const btVector3& vector) {
    return {static_cast<float>(vector.x()), static_cast<float>(vector.y()), static_cast<float>(vector.z())};
}

} // namespace Engine
