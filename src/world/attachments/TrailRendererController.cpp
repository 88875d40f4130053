/*
 * Gathers the trails below the object at the first enabling, then clears them at each enabling
 * and, on refresh, after a jump. Trails added below it later aren't in the list.
 */
#include "world/attachments/TrailRendererController.h"

#include "world/attachments/AttachTransform.h"

namespace Client {

ENGINE_DESCRIBE(AttachTransform) {}
ENGINE_DESCRIBE(TrailRendererController) {}

void TrailRendererController::OnEnable() {
    if (!trailRendererList) {
        trailRendererList.emplace();
        for (TrailRenderer* trail : GetComponentsInChildren<TrailRenderer>(true)) trailRendererList->push_back({trail, {}});
    }
    for (TrailRendererItem& item : *trailRendererList) {
        if (item.renderer) item.renderer->Clear();
        item.lastPosition = {};
    }
}

void TrailRendererController::RefreshTrailRender() {
    constexpr float jump = 4;
    if (!trailRendererList) return;
    // Destroyed trails go first, as the loop reads their transforms.
    std::erase_if(*trailRendererList, [](const TrailRendererItem& item) { return !item.renderer; });
    for (TrailRendererItem& item : *trailRendererList) {
        const Vector3 position = item.renderer->transform->GetPosition();
        // Compares squares: a move of 3 along x and 3 along z gives 18 against 16 and clears the
        // trail.
        if ((position - item.lastPosition).SqrMagnitude() >= jump * jump) item.renderer->Clear();
        item.lastPosition = position;
    }
}

} // namespace Client
