/*
 * Holds the one Bullet world, made at its first use, and keeps it in line with the transforms.
 * Adding, moving or removing an object wakes the bodies near it and pairs them by hand, which
 * replaces the broadphase's own search for colliders. The user pointer of a Bullet body is its
 * `Rigidbody`, that of other objects their `Collider`, so code has to tell the two apart before it
 * casts.
 */
#include "engine/physics/PhysicsWorld.h"

#include "engine/object/ForGood.h"
#include "engine/physics/EdgeContacts.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/colliders/Collider.h"
#include "engine/physics/colliders/PhysicsMaterial.h"

#include <btBulletDynamicsCommon.h>

namespace Engine {

namespace {

// Null for a collider.
const Rigidbody* OwnerOf(const btCollisionObject& object) {
    return btRigidBody::upcast(&object) ? static_cast<const Rigidbody*>(object.getUserPointer()) : nullptr;
}

// Bullet takes plain function pointers here, so the rule is a template argument. It must cope with
// null, which a body without parts gives as its material.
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
        // Both sides must want the other. A solid collider has group 1 and mask 4, a body group 4
        // and mask 5: 1 & 5 and 4 & 4 are both set, so they meet. Two solid colliders fail at 1 &
        // 4.
        const bool meet = a->m_collisionFilterGroup & b->m_collisionFilterMask && b->m_collisionFilterGroup & a->m_collisionFilterMask;
        return meet && BodyOf(*a) != BodyOf(*b);
    }
};

// Bullet reserves memory for this many collisions. If there are more, it takes the rest from the heap.
btDefaultCollisionConstructionInfo Pools() {
    btDefaultCollisionConstructionInfo pools;
    pools.m_defaultMaxPersistentManifoldPoolSize = pools.m_defaultMaxCollisionAlgorithmPoolSize = 256;
    return pools;
}

// Members are built in this order, and the world gets pointers to those above it, so it must stay
// below them.
struct World {
    btDefaultCollisionConfiguration configuration{Pools()};
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase boxes;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld world{&dispatcher, &boxes, &solver, &configuration};
    Filter filter;

    World() {
        // Otherwise Bullet would recompute the bounds of all objects in each step, even of those
        // asleep.
        world.setForceUpdateAllAabbs(false);
        boxes.getOverlappingPairCache()->setOverlapFilterCallback(&filter);
        EdgeContacts::Install();
        gCalculateCombinedFrictionCallback = &Combine<&PhysicsMaterial::CombineFriction>;
        gCalculateCombinedRestitutionCallback = &Combine<&PhysicsMaterial::CombineBounciness>;
    }
};

World& GetWorld() {
    static auto& world = ForGood<World>();
    return world;
}

// Wakes all bodies near the object, as a body whose support is removed would stay in the air. There are few bodies, so a look at each is
// quicker than the tree's own search for whatever the object may touch.
void MeetBodies(btCollisionObject& object) {
    World& world = GetWorld();
    auto* own = static_cast<btDbvtProxy*>(object.getBroadphaseHandle());
    // An object that is not in the world yet has no proxy. Carried ones hold no body up, so nobody
    // needs to wake.
    if (!own || own->m_collisionFilterGroup == PhysicsWorld::Carried) return;
    const btAlignedObjectArray<btRigidBody*>& bodies = world.world.getNonStaticRigidBodies();
    for (int i = 0; i < bodies.size(); ++i) {
        auto* other = static_cast<btDbvtProxy*>(bodies[i]->getBroadphaseHandle());
        if (other == own || !Intersect(own->leaf->volume, other->leaf->volume)) continue;
        // Without force this leaves kinematic bodies as they are.
        bodies[i]->activate();
        // The pair cache asks the filter first and keeps a known pair as it is, so repeated calls
        // do no harm.
        world.boxes.getOverlappingPairCache()->addOverlappingPair(own, other);
    }
}

} // namespace

btDiscreteDynamicsWorld& PhysicsWorld::Get() { return GetWorld().world; }

void PhysicsWorld::Add(btCollisionObject& object, Group group) {
    World& world = GetWorld();
    world.boxes.m_deferedcollide = true; // without that search
    // Carried objects get the mask 0 and so are not paired with anything.
    world.world.addCollisionObject(&object, group, group == Solid ? Body : 0);
    world.boxes.m_deferedcollide = false;
    MeetBodies(object);
}

void PhysicsWorld::Move(btCollisionObject& object) {
    World& world = GetWorld();
    // Once at the old place, for bodies that lose their support, and again below at the new one,
    // for those that it now touches.
    MeetBodies(object);
    // A body must also find the colliders around it, which `MeetBodies` does not look for, so it
    // keeps the full search.
    world.boxes.m_deferedcollide = !btRigidBody::upcast(&object);
    world.world.updateSingleAabb(&object);
    world.boxes.m_deferedcollide = false;
    MeetBodies(object);
}

void PhysicsWorld::Remove(btCollisionObject& object) {
    // This must come before the removal, which takes away the proxy that it needs.
    MeetBodies(object);
    Get().removeCollisionObject(&object);
}

// Not for bodies, whose pointer is of another type.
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
// Narrowing to float loses digits, so a pose that goes to a transform and back is not quite the
// same.
Vector3 FromBullet(const btVector3& vector) {
    return {static_cast<float>(vector.x()), static_cast<float>(vector.y()), static_cast<float>(vector.z())};
}

} // namespace Engine
