/*
 * Adapts the interface to screens of other shapes, either by choosing the side that a canvas
 * scales by or by scaling a target to the rectangle of its component. The latter is checked late
 * in each frame, but `Fit` only works when one of the two rectangles has changed. Subclasses say
 * what the target is, how large it is before scaling and whether it may shrink.
 */
#include "ui/layout/ResolutionAdapters.h"

#include "engine/platform/Screen.h"

namespace Client {

ENGINE_DESCRIBE(ResolutionAdapter) {}
ENGINE_DESCRIBE(ResolutionFit) {
    type.Field("isMatch", &ResolutionFit::isMatch)
        .Field("matchWidthOrHeight", &ResolutionFit::matchWidthOrHeight)
        .Requires<RectTransform>();
}
ENGINE_DESCRIBE(ResolutionImageAdapter) {
    type.Field("rawimage", &ResolutionImageAdapter::rawimage)
        .Field("is_limit_scale", &ResolutionImageAdapter::is_limit_scale)
        .Field("customSize", &ResolutionImageAdapter::customSize);
}
ENGINE_DESCRIBE(ResolutionRectAdapter) {
    type.Field("targetRectTrans", &ResolutionRectAdapter::targetRectTrans).Field("isLimitScale", &ResolutionRectAdapter::isLimitScale);
}

void ResolutionAdapter::Fit(UI::CanvasScaler& scaler) {
    if (!IsActiveAndEnabled()) return;
    const Vector2& reference = scaler.referenceResolution;
    // Compares the shapes without dividing. A screen of 2400 x 1080 is wider than a reference of
    // 1920 x 1080, so the height counts.
    const bool isWider = static_cast<float>(Screen::GetWidth()) * reference.y > static_cast<float>(Screen::GetHeight()) * reference.x;
    scaler.matchWidthOrHeight = isWider ? 1 : 0;
}

static constexpr Vector2 middle = {0.5f, 0.5f};

void ResolutionFit::OnCreate() {
    auto& own = static_cast<RectTransform&>(*transform);
    own.SetAnchorMin(Vector2::zero);
    own.SetAnchorMax(Vector2::one);
    own.SetOffsetMin(Vector2::zero);
    own.SetOffsetMax(Vector2::zero);
    own.SetPivot(middle);
}

void ResolutionFit::OnLateFrame() {
    RectTransform* target = GetTarget();
    const Rect own = static_cast<RectTransform*>(transform)->GetRect();
    if (target && (own != lastOwn || target->GetRect() != lastTarget)) Fit(*target);
}

void ResolutionFit::Fit(RectTransform& target) {
    const auto isEmpty = [](const Rect& rect) { return rect.width == 0 || rect.height == 0; };
    // Noted before the check for empty ones, so that an empty rectangle is not tried again until
    // it changes.
    lastOwn = static_cast<RectTransform*>(transform)->GetRect();
    lastTarget = target.GetRect();
    if (isEmpty(lastOwn) || isEmpty(lastTarget)) return;
    // With both anchors in one point, the size delta that `SizeTarget` may set is the size itself.
    target.SetAnchorMin(middle);
    target.SetAnchorMax(middle);
    target.SetPivot(middle);
    target.SetAnchoredPosition(Vector2::zero);
    SizeTarget(target);
    // Read again, or the new size would look like a change from outside in the next frame.
    lastTarget = target.GetRect();
    const auto scaleOf = [&](float space, float size) { return OnlyEnlarges() && size >= space ? 1 : space / size; };
    const float x = scaleOf(lastOwn.width, lastTarget.width), y = scaleOf(lastOwn.height, lastTarget.height);
    // For a space of 2000 x 1000 and a target of 1000 x 1000 the scales are 2 and 1. The larger
    // covers it all, while a match of 0.5 gives 1.5.
    const float scale = isMatch ? Maths::Lerp(x, y, Maths::Clamp01(matchWidthOrHeight)) : std::max(x, y);
    target.SetLocalScale({scale, scale, scale});
}

RectTransform* ResolutionImageAdapter::GetTarget() const {
    // Without a texture there is no target yet, so the fitting waits until one is set.
    return rawimage && rawimage->GetTexture() ? rawimage->GetRectTransform() : nullptr;
}

void ResolutionImageAdapter::SizeTarget(RectTransform& target) const {
    if (customSize.x > 0 && customSize.y > 0)
        target.SetSizeDelta(customSize);
    else
        rawimage->SetNativeSize();
}

} // namespace Client
