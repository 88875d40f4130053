/*
 * Keeps the list of collider pairs that touch while at least one of the two is a trigger, and
 * tells both sides when a pair begins or ends. A step searches around each visitor, compares what
 * it found with the pairs known so far, tells the entrances, then the exits. Between steps the
 * pairs stay sorted by their ids, which the binary searches need. While callbacks run, pairs are
 * only marked as separated; they are erased after the last exit is told.
 */
#include "engine/physics/Triggers.h"

#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/Receivers.h"
#include "engine/physics/colliders/Collider.h"

#include <btBulletDynamicsCommon.h>

namespace Engine {

namespace {

struct Pair {
    Collider *first, *second; // the older one first
    bool isIn = true;         // one in the other
    bool isTold = false;      // to both

    std::pair<int, int> Ids() const { return {first->GetInstanceID(), second->GetInstanceID()}; }
    bool Has(const Collider& collider) const { return first == &collider || second == &collider; }
};

std::vector<Collider*> visitors;
std::vector<Pair> pairs;
bool isTelling = false;

// Looks for what is around one visitor.
class Search final : public btCollisionWorld::ContactResultCallback {
public:
    Search(Collider& visitor, std::vector<Pair>& found) : visitor(visitor), found(found) {}

private:
    Collider& visitor;
    std::vector<Pair>& found;

    bool needsCollision(btBroadphaseProxy* proxy) const override {
        if (proxy->m_collisionFilterGroup == PhysicsWorld::Body) return false;
        const Collider& other = PhysicsWorld::ColliderOf(*static_cast<btCollisionObject*>(proxy->m_clientObject));
        // Colliders of the same body never form a pair, nor does a collider with itself.
        const bool isOwn =
            &other == &visitor || (visitor.GetAttachedRigidbody() && visitor.GetAttachedRigidbody() == other.GetAttachedRigidbody());
        return !isOwn && (visitor.GetIsTrigger() || other.GetIsTrigger());
    }
    btScalar addSingleResult(btManifoldPoint& point, const btCollisionObjectWrapper* a, int, int, const btCollisionObjectWrapper* b, int,
                             int) override {
        // Bullet also reports points that are still a little apart.
        if (point.getDistance() > 0) return 0;
        Collider *first = &PhysicsWorld::ColliderOf(*a->getCollisionObject()),
                 *second = &PhysicsWorld::ColliderOf(*b->getCollisionObject());
        // Ordered by id, so that two visitors that find each other yield equal pairs.
        if (first->GetInstanceID() > second->GetInstanceID()) std::swap(first, second);
        // Drops only repeats in a row, from several contact points; the step removes the others.
        if (found.empty() || found.back().first != first || found.back().second != second) found.push_back({first, second});
        return 0;
    }
};

void TellBoth(const Pair& pair, void (TriggerReceiver::*method)(Collider&), const char* callback) {
    CallReceivers(*pair.first->sceneObject, method, *pair.second, callback);
    CallReceivers(*pair.second->sceneObject, method, *pair.first, callback);
}

// Callbacks may end objects, and so separate more pairs.
void TellExits() {
    isTelling = true;
    const auto parts = [](const Pair& pair) { return !pair.isIn && pair.isTold; };
    // Searches from the start each time, as a callback may have separated a pair before this one.
    for (auto pair = std::ranges::find_if(pairs, parts); pair != pairs.end(); pair = std::ranges::find_if(pairs, parts)) {
        // Cleared before the calls, so that each exit is told once.
        pair->isTold = false;
        TellBoth(*pair, &TriggerReceiver::OnTriggerExit, "OnTriggerExit");
    }
    std::erase_if(pairs, [](const Pair& pair) { return !pair.isIn; });
    isTelling = false;
}

} // namespace

void Triggers::AddVisitor(Collider& collider) { visitors.push_back(&collider); }
void Triggers::RemoveVisitor(Collider& collider) { std::erase(visitors, &collider); }

void Triggers::Forget(Collider& collider) {
    for (Pair& pair : pairs) pair.isIn = pair.isIn && !pair.Has(collider);
    // If callbacks are running, the exit loop that follows or is under way picks up the marks.
    if (!isTelling) TellExits();
}

int Triggers::CountVisitors(const SceneObject& object) {
    return static_cast<int>(std::ranges::count_if(pairs, [&](const Pair& pair) {
        return pair.isIn && pair.isTold && (pair.first->sceneObject == &object || pair.second->sceneObject == &object);
    }));
}

void Triggers::Step() {
    PhysicsWorld::Sync();
    static std::vector<Pair> found;
    found.clear();
    for (Collider* visitor : visitors) {
        Search search(*visitor, found);
        PhysicsWorld::Get().contactTest(visitor->GetObject(), search);
    }
    std::ranges::sort(found, {}, &Pair::Ids);
    found.erase(std::unique(found.begin(), found.end(), [](const Pair& a, const Pair& b) { return a.Ids() == b.Ids(); }), found.end());
    // A known pair that was not found again has separated; its exit comes after the entrances.
    for (Pair& pair : pairs) pair.isIn = std::ranges::binary_search(found, pair.Ids(), {}, &Pair::Ids);
    std::erase_if(found, [](const Pair& pair) { return std::ranges::binary_search(pairs, pair.Ids(), {}, &Pair::Ids); });
    const size_t known = pairs.size();
    pairs.insert(pairs.end(), found.begin(), found.end());

    isTelling = true;
    for (size_t i = known; i < pairs.size(); ++i) {
        if (!pairs[i].isIn) continue; // an entrance before it has ended one of the two
        // Set before the calls, so that a pair that separates during its own entrance still gets
        // its exit, and is already counted as a visitor.
        pairs[i].isTold = true;
        TellBoth(pairs[i], &TriggerReceiver::OnTriggerEnter, "OnTriggerEnter");
    }
    TellExits();
    // New pairs were put at the end: (1,4), (3,5), (2,6) becomes (1,4), (2,6), (3,5).
    std::ranges::sort(pairs, {}, &Pair::Ids);
}

} // namespace Engine
