#include "ui/motion/UITweener.h"

#include "engine/tween/Property.h"
#include "engine/ui/canvas/CanvasGroup.h"

namespace Client {

ENGINE_DESCRIBE(UITweener) { type.Field("itemList", &UITweener::itemList); }
void UITweener::Item::Describe(TypeBuilder<Item>& type) {
    type.Field("targetRect", &Item::targetRect)
        .Field("moveType", &Item::moveType)
        .Field("distance", &Item::distance)
        .Field("ease", &Item::ease)
        .Field("isAlpha", &Item::isAlpha)
        .Field("alphaEase", &Item::alphaEase)
        .Field("moveTime", &Item::moveTime)
        .Field("copyEase", &Item::copyEase);
}

void UITweener::OnLateFrame() {
    if (!std::exchange(play, false)) return;
    for (const Item& item : itemList)
        if (item.targetRect) Launch(item);
}

static Vector2 StartOf(const UITweener::Item& item, const Vector2& end) {
    const float distance = static_cast<float>(item.distance);
    switch (item.moveType) {
    case UITweener::MoveTypeEnum::LeftToRight: return end - Vector2{distance, 0};
    case UITweener::MoveTypeEnum::RightToLeft: return end + Vector2{distance, 0};
    case UITweener::MoveTypeEnum::TopToDown: return end + Vector2{0, distance};
    case UITweener::MoveTypeEnum::DownToTop: return end - Vector2{0, distance};
    }
    return {};
}

void UITweener::Launch(const Item& item) {
    RectTransform& target = *item.targetRect;
    Slide& slide = slides.emplace_back(Slide{&target, target.GetAnchoredPosition()});
    target.SetAnchoredPosition(StartOf(item, slide.end));
    if (item.isAlpha) {
        CanvasGroup& group = *target.sceneObject->GetOrAddComponent<CanvasGroup>();
        group.alpha = 0;
        slide.fade = Tweening::TweenProperty<&CanvasGroup::alpha>(group, 1, item.moveTime);
        slide.fade->SetEase(item.alphaEase);
    }
    using Rectangle = RectTransform;
    slide.tween =
        Tweening::TweenProperty<&Rectangle::GetAnchoredPosition, &Rectangle::SetAnchoredPosition>(target, slide.end, item.moveTime);
    slide.tween->SetEase(item.ease);
}

// Puts everything that still moves in its place. Otherwise the next time would begin half-way.
void UITweener::OnDisable() {
    for (const Slide& slide : std::exchange(slides, {})) {
        if (slide.fade) slide.fade->Kill();
        if (slide.tween->IsActive() && slide.target) slide.target->SetAnchoredPosition(slide.end);
        slide.tween->Kill();
    }
}

} // namespace Client
