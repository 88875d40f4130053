/*
 * Passes the order that the window group hands out on to the canvas beside it, and restores the
 * canvas's own order when switched off.
 */
#include "ui/windows/UIOverrideOrder.h"

#include "core/host/scripts/ActiveMonitor.h"

namespace Client {

ENGINE_DESCRIBE(UIOverrideOrder) {
    type.Field("isSupportClip", &UIOverrideOrder::isSupportClip);
    CopyNotes(&UIOverrideOrder::baseSortingOrder);
}

void UIOverrideOrder::OnCreate() {
    // Kept before the group can change it, as `OnDisable` puts this value back.
    if (const auto* canvas = GetComponent<Canvas>()) baseSortingOrder.Keep(canvas->sortingOrder);
}

int UIOverrideOrder::SetOverrideOrder(int order, int maxOrder) {
    auto* canvas = GetComponent<Canvas>();
    if (!canvas) return 0;
    // A hidden canvas still counts as one step but isn't changed.
    if (!IsActiveAndEnabled()) return 1;
    canvas->SetOverrideSorting(true);
    // The limit itself may be used: order 12 with a limit of 10 gives 10.
    canvas->sortingOrder = std::min(order, maxOrder);
    return 1;
}

void UIOverrideOrder::OnEnable() {
    ActiveMonitor::Record(*sceneObject, true, "UIOverrideOrder");
    ResetRootCanvas();
    if (auto* canvas = GetComponent<Canvas>()) canvas->SetStaysInRectMasks(isSupportClip);
}

void UIOverrideOrder::OnDisable() {
    ActiveMonitor::Record(*sceneObject, false, "UIOverrideOrder");
    auto* canvas = GetComponent<Canvas>();
    if (!canvas) return;
    canvas->sortingOrder = *baseSortingOrder;
    canvas->SetStaysInRectMasks(false);
}

void UIOverrideOrder::OnParentChanged() {
    if (IsActiveAndEnabled()) ResetRootCanvas();
}

} // namespace Client
