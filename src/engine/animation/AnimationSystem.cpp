/*
 * Holds the active players in a sorted list and runs a step in two passes: all pose, then those
 * with something to tell make their calls.
 */
#include "engine/animation/AnimationSystem.h"

#include <algorithm>

namespace Engine {

namespace {

struct Entry {
    AnimationSystem::Order order;
    int id; // of the component, or the number of a timeline's play
    WeakRef<Behaviour> component;
    AnimationPlayer* player;
};
std::vector<Entry> players; // by order, then by age

} // namespace

void AnimationSystem::Add(Behaviour& component, AnimationPlayer& player, Order order) {
    static int plays = 0;
    // A timeline gets a new number with each `Add`, so the one started last poses last among
    // timelines.
    const int id = order == Order::Timelines ? ++plays : component.GetInstanceID();
    const auto next =
        std::ranges::lower_bound(players, std::pair(order, id), {}, [](const Entry& one) { return std::pair(one.order, one.id); });
    players.insert(next, {order, id, &component, &player});
}

void AnimationSystem::Remove(const AnimationPlayer& player) {
    std::erase_if(players, [&](const Entry& one) { return one.player == &player; });
}

static void Run(AnimatorUpdateMode step) {
    // Calls may add or remove players, so they are made from copies of the entries. A player
    // removed meanwhile still gets its turn while its component exists, and can drop its queue.
    static std::vector<Entry> telling;
    for (const Entry& one : players)
        if (one.player->Pose(step)) telling.push_back(one);
    std::ranges::sort(telling, {}, [](const Entry& one) { return std::pair(one.order == AnimationSystem::Order::Timelines, one.id); });
    for (const Entry& one : telling)
        if (one.component) one.player->MakeCalls();
    telling.clear();
}

void AnimationSystem::StepFixed() { Run(AnimatorUpdateMode::AnimatePhysics); }
void AnimationSystem::Step() { Run(AnimatorUpdateMode::Normal); }

} // namespace Engine
