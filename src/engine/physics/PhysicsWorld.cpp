#include "engine/physics/PhysicsWorld.h"

#include "engine/physics/colliders/Collider.h"

#include <btBulletDynamicsCommon.h>

namespace Engine {

namespace {

struct World {
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase boxes;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld world{&dispatcher, &boxes, &solver, &configuration};

    World() { world.setForceUpdateAllAabbs(false); }
};

} // namespace

btDiscreteDynamicsWorld& PhysicsWorld::Get() {
    static World& world = *new World; // colliders may end with the program
    return world.world;
}

void PhysicsWorld::Add(btCollisionObject& object, Group group) { Get().addCollisionObject(&object, group, group == Solid ? Body : 0); }

void PhysicsWorld::Remove(btCollisionObject& object) { Get().removeCollisionObject(&object); }

Collider& PhysicsWorld::ColliderOf(const btCollisionObject& object) { return *static_cast<Collider*>(object.getUserPointer()); }

void PhysicsWorld::Sync() {
    for (const uint32_t slot : Transform::TakeMoved())
        for (const Ref<Component>& component : Transform::Of(slot)->sceneObject->Components())
            if (auto* collider = Cast<Collider>(component.Get())) collider->Follow();
}

btVector3 ToBullet(const Vector3& vector) { return {vector.x, vector.y, vector.z}; }
btTransform ToBullet(const Vector3& position, const Quaternion& rotation) {
    return btTransform(btQuaternion(rotation.x, rotation.y, rotation.z, rotation.w), ToBullet(position));
}
Vector3 FromBullet(const btVector3& vector) {
    return {static_cast<float>(vector.x()), static_cast<float>(vector.y()), static_cast<float>(vector.z())};
}

} // namespace Engine
