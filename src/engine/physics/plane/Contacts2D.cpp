/*
 * Finds the pairs of colliders that have begun to overlap since the last step and tells both
 * objects. Each step gathers the areas, sweeps them from left to right for pairs, then looks these
 * up among the ids kept from the step before. Collider pointers count only within the step that
 * gathered them; between steps just the ids matter.
 */
#include "engine/physics/plane/Contacts2D.h"

#include "engine/physics/Receivers.h"
#include "engine/physics/plane/Collider2D.h"

namespace Engine {

namespace {

struct Entry {
    Collider2D* collider;
    Collider2D::Area area;
    float left, right;
};
std::vector<Entry> entries;

struct Pair {
    Collider2D *first, *second;
    // The smaller id comes first, so a pair compares equal in every step, whichever collider lay
    // further left.
    std::pair<int, int> ids;
};
std::vector<Pair> pairs;
// Must stay sorted for the binary search; it is, being copied from the sorted `pairs`.
std::vector<std::pair<int, int>> known; // of the last step

void Gather() {
    entries.clear();
    for (const Type* type : Collider2D::StaticType().Derived())
        for (Object* object : type->objects) {
            auto* collider = static_cast<Collider2D*>(object);
            if (!collider->IsActiveAndEnabled()) continue;
            const Collider2D::Area area = collider->GetArea();
            if (!area.count) continue;
            Entry entry{collider, area, area.corners[0].x, area.corners[0].x};
            for (int i = 0; i < area.count; ++i) {
                const float x = area.corners[static_cast<size_t>(i)].x;
                entry.left = std::min(entry.left, x - area.radius), entry.right = std::max(entry.right, x + area.radius);
            }
            if (entry.left <= entry.right) entries.push_back(entry); // else its position is no number
        }
    std::ranges::sort(entries, {}, &Entry::left);
}

void FindPairs() {
    pairs.clear();
    // Entries are sorted by their left edge, so the first one that starts at or beyond the right
    // edge ends the inner loop. If one spans 0 to 2, another starting at 2 is out: touching is no
    // overlap, as in `Overlaps`.
    for (auto one = entries.begin(); one != entries.end(); ++one)
        for (auto other = one + 1; other != entries.end() && other->left < one->right; ++other) {
            Collider2D *first = one->collider, *second = other->collider;
            if (!(first->isTrigger || second->isTrigger) || first->sceneObject == second->sceneObject || !one->area.Overlaps(other->area))
                continue;
            if (first->GetInstanceID() > second->GetInstanceID()) std::swap(first, second);
            pairs.push_back({first, second, {first->GetInstanceID(), second->GetInstanceID()}});
        }
    std::ranges::sort(pairs, {}, &Pair::ids);
}

} // namespace

void Contacts2D::Step() {
    // Forgetting the pairs here means that overlaps which already exist when a receiver appears
    // are reported as new.
    if (!TriggerReceiver2D::count) return known.clear();
    Gather();
    FindPairs();
    for (const Pair& pair : pairs) {
        if (std::ranges::binary_search(known, pair.ids)) continue;
        // Both sides are told. A handler may destroy either collider, so both are checked again
        // before each call.
        for (const auto& [own, other] : {std::pair(pair.first, pair.second), std::pair(pair.second, pair.first)})
            if (ObjectHeader::IsAlive(pair.first) && ObjectHeader::IsAlive(pair.second))
                CallReceivers(*own->sceneObject, &TriggerReceiver2D::OnTriggerEnter2D, *other, "OnTriggerEnter2D");
    }
    known.clear();
    for (const Pair& pair : pairs) known.push_back(pair.ids);
}

} // namespace Engine
