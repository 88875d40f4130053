/*
 * Hands out sorting orders by object name: the first object of a name takes the next number, and
 * later ones reuse it until the game stops.
 */
#include "render/looks/GPUInstancingOrderGroup.h"

#include "engine/scene/SceneObject.h"
#include "render/looks/ObjectNameMgr.h"

namespace Client {

void GPUInstancingOrderGroup::RefreshRenderOrder(const SceneObject& object, std::span<MeshRenderer* const> renderers) {
    constexpr int step = 3, last = 29999, first = -30000;
    const auto [group, isNew] = groupOrder.try_emplace(ObjectNameMgr::GetObjectName(object), curOrder);
    for (MeshRenderer* renderer : renderers)
        if (ObjectHeader::IsAlive(renderer)) renderer->sortingOrder += group->second;
    // New names get 0, 3, 6 and so on; after 29997 the sum of 30000 passes the limit, so numbering
    // goes on from -30000.
    if (isNew && (curOrder += step) > last) curOrder = first;
}

void GPUInstancingOrderGroup::OnGameStop() {
    curOrder = 0;
    groupOrder.clear();
}

} // namespace Client
