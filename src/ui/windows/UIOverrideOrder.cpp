#include "ui/windows/UIOverrideOrder.h"

#include "core/host/scripts/ActiveMonitor.h"
#include "engine/ui/graphics/MaskableGraphic.h"

namespace Client {

ENGINE_DESCRIBE(UIOverrideOrder) { type.Field("isSupportClip", &UIOverrideOrder::isSupportClip); }

void UIOverrideOrder::OnCreate() {
    if (const auto* canvas = GetComponent<Canvas>()) baseSortingOrder = canvas->sortingOrder;
}

int UIOverrideOrder::SetOverrideOrder(int order, int maxOrder) {
    auto* canvas = GetComponent<Canvas>();
    if (!canvas) return 0;
    if (!IsActiveAndEnabled()) return 1;
    canvas->SetOverrideSorting(true);
    canvas->sortingOrder = std::min(order, maxOrder);
    return 1;
}

void UIOverrideOrder::SetClipRect(const Rect& rect, bool isValid) {
    for (UI::MaskableGraphic* graphic : GetComponentsInChildren<UI::MaskableGraphic>()) {
        const Transform* above = graphic->transform->GetParent();
        const auto* mask = above ? above->GetComponentInParent<UI::RectMask2D>() : nullptr;
        if (mask == lastMask) graphic->SetClipRect(rect, isValid); // the others have one of the canvas' own
    }
}

void UIOverrideOrder::JoinMask(UI::RectMask2D* mask) {
    if (lastMask == mask) return;
    if (lastMask) {
        SetClipRect({}, false);
        lastMask->RemoveClippable(*this);
    }
    lastMask = mask;
    if (mask) mask->AddClippable(*this);
}

void UIOverrideOrder::OnEnable() {
    ActiveMonitor::Record(*sceneObject, true, "UIOverrideOrder");
    ResetRootCanvas();
    if (isSupportClip) JoinMask(GetComponentInParent<UI::RectMask2D>());
}

void UIOverrideOrder::OnDisable() {
    ActiveMonitor::Record(*sceneObject, false, "UIOverrideOrder");
    if (auto* canvas = GetComponent<Canvas>()) canvas->sortingOrder = baseSortingOrder;
    JoinMask(nullptr);
}

void UIOverrideOrder::OnParentChanged() {
    if (IsActiveAndEnabled()) OnEnable();
}

} // namespace Client
