/*
 * Finds the renderers once, in `OnCreate`, and writes the order to them there and at each
 * `SetSortingOrder`.
 */
#include "render/looks/SortingOrderOverrider.h"

#include "engine/scene/SceneObject.h"

namespace Kestrom {

ENGINE_DESCRIBE(SortingOrderOverrider) { type.Field("sortingOrder", &SortingOrderOverrider::sortingOrder); }

void SortingOrderOverrider::OnCreate() {
    for (Renderer* renderer : GetComponentsInChildren<Renderer>(true)) renderers.push_back(renderer);
    UpdateSortingOrder();
}

void SortingOrderOverrider::SetSortingOrder(int order) {
    // Before `OnCreate` the list is empty, so an order set then is just stored, and applied on
    // creation.
    sortingOrder = order;
    UpdateSortingOrder();
}

void SortingOrderOverrider::UpdateSortingOrder() const {
    for (const WeakRef<Renderer>& renderer : renderers)
        if (renderer) renderer->sortingOrder = sortingOrder;
}

} // namespace Kestrom
