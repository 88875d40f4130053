/*
 * Finds what a ray or a moving sphere meets in the physics world. Casts::Find brings the world up
 * to date and lets the broadphase call `process` for boxes near the way; IsWanted filters by layer
 * and trigger, and Meet does the exact test and sorts the hit in. Once all places are taken, the
 * farthest kept hit limits each further test. Casts::Hit goes straight to Meet for one object,
 * without that filter.
 */
#include "engine/physics/Casts.h"

#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/ShapeQueries.h"
#include "engine/physics/colliders/Collider.h"

#include <btBulletDynamicsCommon.h>

namespace Engine {

namespace {

constexpr double none = std::numeric_limits<double>::infinity();

// A ray, or a sphere on its way. Keeps as many hits as there is room for, the nearest first.
class WorldCast final : btBroadphaseRayCallback {
public:
    WorldCast(const Ray& ray, float radius, std::span<RaycastHit> hits, const Query& query, const Collider* except = nullptr,
              float slack = 0)
        : from(ToBullet(ray.origin)), direction(ToBullet(ray.direction)), radius(radius), slack(slack), hits(hits), query(query),
          except(except) {
        const double squared = direction.length2();
        // An unfit ray, with NaN or infinite values included, leaves `end` at -1, which Cut turns
        // down because it lies before the start.
        const bool isOne = squared > 0 && squared + from.length2() + radius < none && query.distance >= 0 && !hits.empty();
        if (isOne) direction /= std::sqrt(squared), end = query.distance;
    }

    int ThroughWorld() {
        btBroadphaseInterface& boxes = *PhysicsWorld::Get().getBroadphase();
        btVector3 min, max;
        boxes.getBroadphaseAabb(min, max);
        double start = 0;
        // Also makes an infinite distance finite, which the end points for rayTest need.
        if (!Cut(min, max, start, end)) return 0;
        const btVector3 reach(radius, radius, radius);
        const double last = end + 0.01; // a little on, as trees leave out what lies at the very end
        // The broadphase reads this and the next two fields during rayTest, so they must be set
        // before it.
        m_lambda_max = last - start;
        for (int axis = 0; axis < 3; ++axis) {
            m_rayDirectionInverse[axis] = direction[axis] == 0 ? BT_LARGE_FLOAT : 1 / direction[axis];
            m_signs[axis] = m_rayDirectionInverse[axis] < 0;
        }
        boxes.rayTest(from + direction * start, from + direction * last, *this, -reach, reach);
        return found;
    }

    bool Onto(const btCollisionObject& object) {
        Meet(object);
        return found;
    }

private:
    static inline std::vector<double> distances; // of the hits, which keep theirs in less precision

    const btVector3 from;
    btVector3 direction;
    const double radius, slack;
    double end = -1;
    const std::span<RaycastHit> hits;
    int found = 0;
    const Query& query;
    const Collider* const except;

    // Shortens the way to the part inside the box, as searching the ground along an endless way takes long.
    bool Cut(const btVector3& min, const btVector3& max, double& start, double& stop) const {
        for (int axis = 0; axis < 3; ++axis) {
            // For a box from 4 to 6, a radius of 0.5 and a ray from 0, the sides lie at 3.49 and
            // 6.51. Going backwards swaps which comes first, hence the min and max below.
            const double rim = radius + 0.01, before = min[axis] - rim - from[axis], behind = max[axis] + rim - from[axis];
            const double speed = direction[axis];
            // Nothing moves along this axis, so the ray must lie between the sides already.
            if (speed == 0) {
                if (before > 0 || behind < 0) return false;
            } else {
                start = std::max(start, std::min(before / speed, behind / speed));
                stop = std::min(stop, std::max(before / speed, behind / speed));
            }
        }
        return start <= stop;
    }

    bool process(const btBroadphaseProxy* proxy) override {
        const auto& object = *static_cast<const btCollisionObject*>(proxy->m_clientObject);
        if (Casts::IsWanted(*proxy, query) && &PhysicsWorld::ColliderOf(object) != except) Meet(object);
        // Goes on after a hit, as boxes need not come in order of distance.
        return true;
    }

    void Meet(const btCollisionObject& object) {
        const bool isFull = found == static_cast<int>(hits.size());
        const btBroadphaseProxy& box = *object.getBroadphaseHandle();
        double start = 0, stop = isFull ? distances[found - 1] : end;
        if (!Cut(box.m_aabbMin, box.m_aabbMax, start, stop)) return;
        btVector3 normal;
        const double way = stop - start + 1e-9; // what is met at the very end counts, however that is rounded
        // The cast begins at `start`, which is therefore added to its result; `none` is infinite
        // and stays so.
        const double distance = start + ShapeQueries::Cast(object, from + direction * start, direction, way, radius, slack, normal);
        if (distance == none || (isFull && distance >= distances[found - 1])) return;
        if (distances.size() < hits.size()) distances.resize(hits.size());
        // With room for two and hits at 3 and 5, one at 4 replaces the 5, while one at 2 moves the
        // 3 back and takes its place.
        int index = isFull ? found - 1 : found++;
        for (; index > 0 && distance < distances[index - 1]; --index)
            hits[index] = hits[index - 1], distances[index] = distances[index - 1];
        // Goes from the middle of the sphere back to where it touches; with a radius of 0 both are
        // the same.
        const btVector3 point = from + direction * distance - normal * radius;
        distances[index] = distance;
        hits[index] = {&PhysicsWorld::ColliderOf(object), FromBullet(point), FromBullet(normal), static_cast<float>(distance)};
    }
};

} // namespace

bool Casts::IsWanted(const btBroadphaseProxy& proxy, const Query& query) {
    using enum QueryTriggerInteraction;
    if (proxy.m_collisionFilterGroup == PhysicsWorld::Body) return false;
    const Collider& collider = PhysicsWorld::ColliderOf(*static_cast<const btCollisionObject*>(proxy.m_clientObject));
    const bool triggersToo = query.triggers == UseGlobal ? Physics::queriesHitTriggers : query.triggers == Collide;
    return query.mask & LayerMask::Bit(collider.sceneObject->layer) && (triggersToo || !collider.GetIsTrigger());
}

int Casts::Find(const Ray& ray, float radius, std::span<RaycastHit> hits, const Query& query) {
    PhysicsWorld::Sync();
    return WorldCast(ray, radius, hits, query).ThroughWorld();
}

bool Casts::Find(const Collider& figure, const Ray& ray, float radius, float slack, float distance, RaycastHit& hit) {
    PhysicsWorld::Sync();
    // A mask of -1 has each bit set, so all layers count; the figure itself is left out.
    return WorldCast(ray, radius, {&hit, 1}, {distance, -1, QueryTriggerInteraction::Ignore}, &figure, slack).ThroughWorld();
}

bool Casts::Hit(const btCollisionObject& object, const Ray& ray, float distance, RaycastHit& hit) {
    // Takes the object as it stands: there is no Sync, and neither its layer nor whether it is a
    // trigger matters.
    return WorldCast(ray, 0, {&hit, 1}, {distance}).Onto(object);
}

} // namespace Engine
