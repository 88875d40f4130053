/*
 * Changes the size of the object a fitter sits on, one axis at a time or, when a ratio is fitted
 * to the parent, both at once. The setters only mark the layout; the sizes change when
 * LayoutRebuilder calls SetLayoutHorizontal and then SetLayoutVertical.
 */
#include "engine/ui/layout/SizeFitters.h"

#include "engine/ui/layout/LayoutRebuilder.h"
#include "engine/ui/layout/LayoutUtility.h"

namespace Engine::UI {

ENGINE_DESCRIBE(SizeFitter) { type.Requires<RectTransform>(); }

ENGINE_DESCRIBE(ContentSizeFitter) {
    type.Field("horizontalFit", &ContentSizeFitter::horizontalFit).Field("verticalFit", &ContentSizeFitter::verticalFit);
}

ENGINE_DESCRIBE(AspectRatioFitter) {
    type.Field("aspectRatio", &AspectRatioFitter::aspectRatio).Field("aspectMode", &AspectRatioFitter::aspectMode);
}

void SizeFitter::MarkLayout() {
    if (RectTransform* rectangle = GetRectTransform()) LayoutRebuilder::Mark(*rectangle);
}

void SizeFitter::SetLength(Axis axis, float length) {
    RectTransform& rectangle = *GetRectTransform();
    const Vector2 size = rectangle.GetRect().GetSize();
    rectangle.SetSize(axis == Axis::Horizontal ? Vector2{length, size.y} : Vector2{size.x, length});
}

// Content.

void ContentSizeFitter::SetHorizontalFit(FitMode mode) {
    horizontalFit = mode;
    MarkLayout();
}
void ContentSizeFitter::SetVerticalFit(FitMode mode) {
    verticalFit = mode;
    MarkLayout();
}

void ContentSizeFitter::Fit(Axis axis, FitMode mode) {
    const RectTransform& rectangle = *GetRectTransform();
    // Unconstrained matches neither test and leaves the length alone.
    if (mode == FitMode::MinSize) SetLength(axis, LayoutUtility::GetMinSize(rectangle, axis));
    if (mode == FitMode::PreferredSize) SetLength(axis, LayoutUtility::GetPreferredSize(rectangle, axis));
}
void ContentSizeFitter::SetLayoutHorizontal() { Fit(Axis::Horizontal, horizontalFit); }
void ContentSizeFitter::SetLayoutVertical() { Fit(Axis::Vertical, verticalFit); }

// Aspect.

void AspectRatioFitter::SetAspectRatio(float ratio) {
    aspectRatio = ratio;
    MarkLayout();
}
void AspectRatioFitter::FollowParent() {
    RectTransform& rectangle = *GetRectTransform();
    const RectTransform* parent = rectangle.GetParentRect();
    if (!parent) return;
    const Vector2 space = parent->GetRect().GetSize();
    // With a space of 200 by 100 and a ratio of 1, full height needs a width of only 100, so it is
    // not wider. Fitting then follows the height and gives 100 by 100; enveloping follows the
    // width and gives 200 by 200.
    const bool isWiderThanSpace = space.y * aspectRatio > space.x;
    const bool followsWidth = isWiderThanSpace == (aspectMode == AspectMode::FitInParent);
    // The size comes last, so it holds over whatever the new anchors did to the rectangle.
    rectangle.SetAnchorMin({0, 0});
    rectangle.SetAnchorMax({1, 1});
    rectangle.SetAnchoredPosition({0, 0});
    rectangle.SetSize(followsWidth ? Vector2{space.x, space.x / aspectRatio} : Vector2{space.y * aspectRatio, space.y});
}

void AspectRatioFitter::SetLayoutHorizontal() {
    // Also keeps FollowParent from dividing by a ratio of 0.
    if (aspectRatio <= 0) return;
    if (aspectMode == AspectMode::HeightControlsWidth) SetLength(Axis::Horizontal, GetRectTransform()->GetRect().height * aspectRatio);
    if (aspectMode == AspectMode::FitInParent || aspectMode == AspectMode::EnvelopeParent) FollowParent();
}
// The horizontal pass is over by now, so the height follows the new width. The modes that follow
// the parent have already set both lengths there.
void AspectRatioFitter::SetLayoutVertical() {
    if (aspectRatio > 0 && aspectMode == AspectMode::WidthControlsHeight)
        SetLength(Axis::Vertical, GetRectTransform()->GetRect().width / aspectRatio);
}

} // namespace Engine::UI
