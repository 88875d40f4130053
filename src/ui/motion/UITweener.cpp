/*
 * Shifts rectangles away from their places by a shrinking offset, anew in each late frame.
 * `TakeBack` first removes the offset of the last frame, then each slide reads the place as a
 * layout or script left it and subtracts what is left of the way. The tweens run down only the
 * number `left` and raise the alpha; they don't touch the position. `OnEnable` just asks for
 * slides, which the next late frame creates.
 */
#include "ui/motion/UITweener.h"

#include "engine/scene/AfterCopy.h"
#include "engine/tween/Property.h"
#include "engine/ui/canvas/CanvasGroup.h"

#include <ranges>

namespace Client {

ENGINE_DESCRIBE(UITweener) {
    type.Field("itemList", &UITweener::itemList);
    CopyNotes(&UITweener::places);
}
void UITweener::Place::Describe(TypeBuilder<Place>& type) {
    type.Field("target", &Place::target).Field("end", &Place::end).Field("shown", &Place::shown);
}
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
    // Converted before the minus sign is applied, as a negated unsigned number would wrap round.
    const float distance = static_cast<float>(item.distance);
    switch (item.moveType) {
    case UITweener::MoveTypeEnum::LeftToRight: return {distance, 0};
    case UITweener::MoveTypeEnum::RightToLeft: return {-distance, 0};
    case UITweener::MoveTypeEnum::TopToDown: return {0, -distance};
    case UITweener::MoveTypeEnum::DownToTop: return {0, distance};
    }
    // A value outside the enum slides in from anchored position zero, since the end minus the
    // whole way is zero.
    return end;
}

// One rectangle on its way.
class UITweener::Slide final : public Sys::Object {
    ENGINE_TYPE(Slide, Sys::Object)

public:
    // `target` has to be declared before `way`, whose initializer reads it. Without a moveTime
    // nothing is left of the way, so the rectangle stands at its end at once.
    explicit Slide(const Item& item)
        : target(item.targetRect), way(WayOf(item, target->GetAnchoredPosition())), left(item.moveTime > 0 ? 1 : 0) {}

    void Start(const Item& item) {
        tween = Tweening::TweenProperty<&Slide::left>(*this, 0, item.moveTime);
        tween->SetEase(item.ease);
        if (!item.isAlpha) return;
        CanvasGroup& group = *target->sceneObject->GetOrAddComponent<CanvasGroup>();
        group.alpha = 0;
        fade = Tweening::TweenProperty<&CanvasGroup::alpha>(group, 1, item.moveTime);
        fade->SetEase(item.alphaEase);
    }

    Place Show() {
        // With end 100, way 200 and a quarter left, it shows at 50. The position must be free of
        // this slide's last offset here, or the offsets would add up.
        const Vector2 end = target->GetAnchoredPosition(), shown = end - way * left;
        target->SetAnchoredPosition(shown);
        return {target, end, shown};
    }
    void Stop() {
        if (fade) fade->Kill();
        tween->Kill();
    }
    bool HasTarget() const { return static_cast<bool>(target); }
    bool IsMoving() const { return target && tween->IsActive(); }

private:
    const Ref<RectTransform> target;
    const Vector2 way;
    float left; // of the way
    Ref<Tweening::Tween> tween, fade;
};
ENGINE_DESCRIBE(UITweener::Slide) {}

// Puts them where they would be without the slides, unless a layout or a script has moved them since. The last one first, as one rectangle
// may slide in two directions.
void UITweener::TakeBack() {
    // Two slides may have taken a rectangle from (0, 0) to (-10, 0) and on to (-10, 5). Backwards,
    // each `shown` matches the position found; forwards, the first one wouldn't, and the rectangle
    // would stay shifted.
    for (const Place& place : std::exchange(places, {}) | std::views::reverse)
        if (place.target && place.target->GetAnchoredPosition() == place.shown) place.target->SetAnchoredPosition(place.end);
}

void UITweener::OnLateFrame() {
    TakeBack();
    if (std::exchange(play, false))
        for (const Item& item : itemList)
            if (item.targetRect) slides.emplace_back(New<Slide>(item))->Start(item);
    for (const Ref<Slide>& slide : slides)
        if (slide->HasTarget()) places.push_back(slide->Show());
    // A slide goes only after it has been shown in this frame, so one that has ended stands at its
    // end.
    std::erase_if(slides, [](const Ref<Slide>& slide) { return !slide->IsMoving(); });
}

// Puts everything that still moves in its place. Otherwise the next time would begin half-way.
void UITweener::OnDisable() {
    TakeBack();
    for (const Ref<Slide>& slide : std::exchange(slides, {})) slide->Stop();
}

} // namespace Client
