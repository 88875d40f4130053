/*
 * Hands out sorting orders to the items of each window by their place in the hierarchy. Adding and
 * removing only keep the lists and mark a group dirty; Update finds the groups that changed, and
 * Refresh numbers their items. The groups hold bare pointers, so an item must be removed before it
 * is destroyed.
 */
#include "ui/windows/OverrideOrderGroupMgr.h"

#include "engine/ui/canvas/CanvasScaler.h"

#include <algorithm>

namespace Client {

ENGINE_DESCRIBE(OverrideOrderGroupMgr) {}

void OverrideOrderGroupMgr::SetGroupCanvasOrderInterval(int groupCanvasOrderInterval) {
    if (groupCanvasOrderInterval > 0) interval = groupCanvasOrderInterval;
}

Canvas* OverrideOrderGroupMgr::AddToGroup(IOverrideOrder& item) {
    // Leaving first keeps an item in one group at most. If no window is found above, it ends in
    // none and the caller gets null.
    RemoveFromGroup(item);
    const auto* scaler = item.GetTarget()->GetComponentInParent<UI::CanvasScaler>(true);
    Canvas* canvas = scaler ? scaler->GetComponent<Canvas>() : nullptr;
    if (!canvas) return nullptr;
    auto group = std::ranges::find(groups, canvas, [](const Group& one) { return one.canvas.Get(); });
    if (group == groups.end()) group = groups.insert(groups.end(), {canvas, canvas->sortingOrder});
    group->items.push_back(&item);
    group->isDirty = true;
    return canvas;
}

void OverrideOrderGroupMgr::RemoveFromGroup(IOverrideOrder& item) {
    for (Group& group : groups)
        if (std::erase(group.items, &item)) group.isDirty = true;
    std::erase_if(groups, [](const Group& group) { return group.items.empty(); });
}

void OverrideOrderGroupMgr::Update() {
    std::erase_if(groups, [](const Group& group) { return !group.canvas; });
    const uint32_t version = SceneObject::GetOrderVersion();
    const bool haveSiblingsMoved = std::exchange(siblingVersion, version) != version;
    for (Group& group : groups) {
        const int order = group.canvas->sortingOrder;
        const bool hasMoved = std::exchange(group.order, order) != order;
        // The version tells of moves anywhere in the scene, so a group is sorted again only if its
        // own list of items has changed.
        if (haveSiblingsMoved) group.isDirty |= group.sorted != group.canvas->GetComponentsInChildren<IOverrideOrder>(true);
        if (std::exchange(group.isDirty, false) || hasMoved) Refresh(group);
    }
}

void OverrideOrderGroupMgr::OnGameStop() {
    groups.clear();
    interval = usualInterval;
}

void OverrideOrderGroupMgr::Refresh(Group& group) const {
    struct Shared {
        const std::string& name;
        const Canvas* canvas;
        int order;
    };
    std::vector<Shared> shared;
    Canvas& canvas = *group.canvas;
    canvas.SetOverrideSorting(true);
    // A canvas at 100 with an interval of 60 gives its items 101 to 159, which leaves 160 to the
    // next band.
    const int last = canvas.sortingOrder + interval - 1;
    int order = canvas.sortingOrder + 1;
    const SceneObject* former = canvas.sceneObject; // only one item of each object is sorted, and none on the canvas itself
    group.sorted = canvas.GetComponentsInChildren<IOverrideOrder>(true);
    for (IOverrideOrder* item : group.sorted) {
        const SceneObject* target = item->GetTarget();
        if (target == former || !std::ranges::count(group.items, item)) continue;
        former = target;
        const Canvas* nearest = item->SharesOrder() ? Canvas::Of(*target->transform) : nullptr;
        const auto same = std::ranges::find_if(shared, [&](const Shared& one) { //
            return nearest && one.canvas == nearest && one.name == target->GetName();
        });
        // An item that shares takes the order of the first of its name and uses up no new one.
        if (same != shared.end()) {
            item->SetOverrideOrder(same->order, last);
            continue;
        }
        if (nearest) shared.push_back({target->GetName(), nearest, order});
        // An item that starts at 101 and returns 2 has used 101 to 103, so the next gets 104. Once
        // the band is full, the rest share `last`.
        order = std::min(order + item->SetOverrideOrder(order, last) + 1, last);
    }
}

} // namespace Client
