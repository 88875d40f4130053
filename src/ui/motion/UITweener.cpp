#include "ui/motion/UITweener.h"

#include "engine/tween/Property.h"
#include "engine/ui/canvas/CanvasGroup.h"

#include <ranges>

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

static Vector2 WayOf(const UITweener::Item& item, const Vector2& end) {
    const float distance = static_cast<float>(item.distance);
    switch (item.moveType) {
    case UITweener::MoveTypeEnum::LeftToRight: return {distance, 0};
    case UITweener::MoveTypeEnum::RightToLeft: return {-distance, 0};
    case UITweener::MoveTypeEnum::TopToDown: return {0, -distance};
    case UITweener::MoveTypeEnum::DownToTop: return {0, distance};
    }
    return end;
}

// One rectangle on its way. Its end is where it would be without the slide: a layout may give it another place meanwhile.
class UITweener::Slide final : public Sys::Object {
    ENGINE_TYPE(Slide, Sys::Object)

public:
    explicit Slide(const Item& item)
        : target(item.targetRect), end(target->GetAnchoredPosition()), shown(end), way(WayOf(item, end)), left(item.moveTime > 0 ? 1 : 0) {}

    void Start(const Item& item) {
        tween = Tweening::TweenProperty<&Slide::left>(*this, 0, item.moveTime);
        tween->SetEase(item.ease);
        if (!item.isAlpha) return;
        CanvasGroup& group = *target->sceneObject->GetOrAddComponent<CanvasGroup>();
        group.alpha = 0;
        fade = Tweening::TweenProperty<&CanvasGroup::alpha>(group, 1, item.moveTime);
        fade->SetEase(item.alphaEase);
    }

    void Show() {
        if (!target) return;
        end = target->GetAnchoredPosition();
        shown = end - way * left;
        target->SetAnchoredPosition(shown);
    }
    // To its end, unless a layout or a script has moved it since.
    void TakeBack() {
        if (target && target->GetAnchoredPosition() == shown) target->SetAnchoredPosition(end);
    }
    void Stop() {
        if (fade) fade->Kill();
        tween->Kill();
    }
    bool IsMoving() const { return target && tween->IsActive(); }

private:
    const Ref<RectTransform> target;
    Vector2 end, shown;
    const Vector2 way;
    float left; // of the way
    Ref<Tweening::Tween> tween, fade;
};
ENGINE_DESCRIBE(UITweener::Slide) {}

// The last one first, as one rectangle may slide in two directions.
void UITweener::TakeBack() {
    for (const Ref<Slide>& slide : slides | std::views::reverse) slide->TakeBack();
}

void UITweener::OnLateFrame() {
    TakeBack();
    if (std::exchange(play, false))
        for (const Item& item : itemList)
            if (item.targetRect) slides.emplace_back(New<Slide>(item))->Start(item);
    for (const Ref<Slide>& slide : slides) slide->Show();
    std::erase_if(slides, [](const Ref<Slide>& slide) { return !slide->IsMoving(); });
}

// Puts everything that still moves in its place. Otherwise the next time would begin half-way.
void UITweener::OnDisable() {
    TakeBack();
    for (const Ref<Slide>& slide : std::exchange(slides, {})) slide->Stop();
}

} // namespace Client
