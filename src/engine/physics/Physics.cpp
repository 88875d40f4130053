/*
 * Answers what lies where, and leads the parts of a physics step. Rays and spheres share one
 * search in `Casts`, which differs by radius and by room for hits, while the box is tested by
 * Bullet directly.
 */
#include "engine/physics/Physics.h"

#include "engine/physics/Casts.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/Triggers.h"
#include "engine/physics/colliders/Collider.h"
#include "engine/physics/plane/Contacts2D.h"
#include "engine/platform/Settings.h"

#include <btBulletDynamicsCommon.h>

namespace Engine {

bool Physics::Raycast(const Ray& ray, RaycastHit& hit, const Query& query) { return Casts::Find(ray, 0, {&hit, 1}, query); }
int Physics::Raycast(const Ray& ray, std::span<RaycastHit> hits, const Query& query) { return Casts::Find(ray, 0, hits, query); }

std::vector<RaycastHit> Physics::RaycastAll(const Ray& ray, const Query& query) {
    // A full list may have left hits out, so the search is repeated with double the room until a
    // place stays free. Exactly 8 hits lead to a second search with room for 16.
    std::vector<RaycastHit> hits(8);
    size_t found;
    while ((found = static_cast<size_t>(Casts::Find(ray, 0, hits, query))) == hits.size()) hits.resize(hits.size() * 2);
    hits.resize(found);
    return hits;
}

// A negative radius counts as 0, which makes this a raycast.
bool Physics::SphereCast(const Ray& ray, float radius, RaycastHit& hit, const Query& query) {
    return Casts::Find(ray, std::max(radius, 0.0f), {&hit, 1}, query);
}

bool Physics::CheckBox(const Vector3& center, const Vector3& halfExtents, const Quaternion& rotation, const Query& query) {
    struct Meeting final : btCollisionWorld::ContactResultCallback {
        const Query& query;
        bool isThere = false;

        explicit Meeting(const Query& query) : query(query) {}
        // After the first touch all further objects are refused, as one is enough.
        bool needsCollision(btBroadphaseProxy* proxy) const override { return !isThere && Casts::IsWanted(*proxy, query); }
        btScalar addSingleResult(btManifoldPoint& point, const btCollisionObjectWrapper*, int, int, const btCollisionObjectWrapper*, int,
                                 int) override {
            // Bullet may also report points that are close but still apart; their distance is
            // above 0.
            isThere = isThere || point.getDistance() <= 0;
            return 0;
        }
    } meeting(query);
    // The test reads the poses that Bullet holds, so moved transforms must reach it first.
    SyncTransforms();
    btBoxShape shape(ToBullet(Maths::Max(halfExtents, Vector3::zero)));
    // The box is not added to the world, so it can live on the stack for the length of the test.
    btCollisionObject box;
    box.setCollisionShape(&shape);
    box.setWorldTransform(ToBullet(center, rotation));
    PhysicsWorld::Get().contactTest(&box, meeting);
    return meeting.isThere;
}

Vector3 Physics::ClosestPoint(const Vector3& point, const Collider& collider, const Vector3& position, const Quaternion& rotation) {
    return collider.ClosestPoint(point, position, rotation);
}

void Physics::SyncTransforms() { PhysicsWorld::Sync(); }

void Physics::ReadSettings() {
    const auto set = Settings::Get("gravity", std::array{0.0, -9.81, 0.0});
    gravity = {static_cast<float>(set[0]), static_cast<float>(set[1]), static_cast<float>(set[2])};
    queriesHitTriggers = Settings::Get("queriesHitTriggers", true);
}

// Bodies come first, because they write their new places to the transforms before the others look
// for visitors and overlaps.
void Physics::Step() {
    Rigidbody::Step();
    Triggers::Step();
    Contacts2D::Step();
}

void Physics::ShowBetweenSteps() { Rigidbody::ShowBetweenSteps(); }

} // namespace Engine
