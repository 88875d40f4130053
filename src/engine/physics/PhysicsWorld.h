#pragma once

#include "engine/object/maths/Quaternion.h"

class btCollisionObject;
class btDiscreteDynamicsWorld;
class btQuaternion;
class btTransform;
class btVector3;

namespace Engine {

class Collider;

// All colliders and bodies, as Bullet holds them: in double precision, so that feet do not tremble on ground that is looked for from far
// above. Its headers are for source files of this folder alone.
struct PhysicsWorld {
    enum Group {
        Solid = 1,   // colliders on which bodies come to rest
        Carried = 2, // triggers, and colliders that are part of a body's own shape: for queries and triggers alone
        Body = 4,
    };

    static btDiscreteDynamicsWorld& Get();
    // These wake the bodies near the object.
    static void Add(btCollisionObject& object, Group group);
    static void Move(btCollisionObject& object); // to where it was put
    static void Remove(btCollisionObject& object);

    static Collider& ColliderOf(const btCollisionObject& object);
    // Moves everything to where its transform is now. Each query and each step begins with it.
    static void Sync();
};

btVector3 ToBullet(const Vector3& vector);
btTransform ToBullet(const Vector3& position, const Quaternion& rotation);
Vector3 FromBullet(const btVector3& vector);
Quaternion FromBullet(const btQuaternion& turn);

} // namespace Engine
