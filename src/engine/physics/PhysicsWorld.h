#pragma once

#include "engine/object/maths/Quaternion.h"

class btCollisionObject;
class btDiscreteDynamicsWorld;
class btTransform;
class btVector3;

namespace Engine {

class Collider;

// All colliders and bodies, as Bullet holds them: in double precision, so that feet do not tremble on ground that is looked for from far
// above. Its headers are for source files of this folder alone.
struct PhysicsWorld {
    enum Group {
        Solid = 1,   // colliders on which bodies come to rest
        Carried = 2, // triggers, and colliders of bodies: for queries and triggers alone
        Body = 4,
    };

    static btDiscreteDynamicsWorld& Get();
    static void Add(btCollisionObject& object, Group group);
    static void Remove(btCollisionObject& object);
    static Collider& ColliderOf(const btCollisionObject& object);
    // Everything where its transform is now. Each query and each step begins with it.
    static void Sync();
};

btVector3 ToBullet(const Vector3& vector);
btTransform ToBullet(const Vector3& position, const Quaternion& rotation);
Vector3 FromBullet(const btVector3& vector);

} // namespace Engine
