/*
 * Opens and closes a row of entries with two tweens each: one changes the width of `sceneObj`, the
 * other the x of `move`. A toggle change first kills the running tweens, then starts new ones from
 * where the entries stand. While they slide, their positions set their alpha; once closing ends,
 * the moved objects are switched off. `tweenList` and `leaving` hold what a change midway has to
 * end.
 */
#include "ui/motion/ShrinkButton.h"

#include "engine/tween/Property.h"

namespace Client {

using Tweening::Tween;

ENGINE_DESCRIBE(ShrinkButton) {
    type.Field("normalWidth", &ShrinkButton::normalWidth)
        .Field("spaceing", &ShrinkButton::spaceing)
        .Field("changeTime", &ShrinkButton::changeTime)
        .Field("redPoint", &ShrinkButton::redPoint)
        .Field("transList", &ShrinkButton::transList);
}
void ShrinkButton::ShrinkTransList::Describe(TypeBuilder<ShrinkTransList>& type) {
    type.Field("sceneObj", &ShrinkTransList::sceneObj).Field("move", &ShrinkTransList::move).Field("redPoint", &ShrinkTransList::redPoint);
}

void ShrinkButton::OnStart() {
    auto* toggle = GetComponent<UI::Toggle>();
    if (!toggle) return;
    Show(toggle->IsOn());
    toggle->onValueChanged.AddListener(Bind<&ShrinkButton::OnToggle>(*this));
}

void ShrinkButton::OnToggle(bool isOn) {
    // Two tweens on one property would pull against each other, so the old ones end before `Show`
    // adds new ones.
    ClearTween();
    Show(isOn);
    if (isOn) CheckRedPoint();
}

void ShrinkButton::ClearTween() {
    leaving.clear();
    // The list is emptied before the first `Kill`, so nothing that a kill sets off finds old
    // tweens in it.
    for (const Ref<Tween>& tween : std::exchange(tweenList, {})) tween->Kill();
}

void ShrinkButton::Show(bool isOn) {
    for (const ShrinkTransList& entry : transList) {
        auto* move = entry.move ? entry.move->GetComponent<RectTransform>() : nullptr;
        auto* rectangle = entry.sceneObj ? entry.sceneObj->GetComponent<RectTransform>() : nullptr;
        if (rectangle && move) Slide(*rectangle, *move, isOn);
    }
}

void ShrinkButton::Slide(RectTransform& rectangle, RectTransform& move, bool isOn) {
    using Rectangle = RectTransform;
    // With normalWidth 101 and spaceing 10, opening goes to width 101 and x -50, closing to width
    // -10 and x 0. The half is a whole number, as in `FadeEntries`, so an open entry ends at alpha
    // 1 exactly.
    const float width = static_cast<float>(isOn ? normalWidth : -spaceing), place = static_cast<float>(isOn ? -(normalWidth / 2) : 0);
    const auto size = Tweening::TweenProperty<&Rectangle::GetSizeDelta, &Rectangle::SetSizeDelta>(
        rectangle, {width, rectangle.GetSizeDelta().y}, changeTime);
    size->SetEase(Tweening::Ease::InOutQuad);
    const auto slide =
        Tweening::TweenPart<&Rectangle::GetAnchoredPosition, &Rectangle::SetAnchoredPosition, &Vector2::x>(move, place, changeTime);
    slide->On(Tween::Event::Update, Bind<&ShrinkButton::FadeEntries>(*this));
    if (isOn) {
        // Needed from the first frame of opening. When closing, the object stays active until its
        // slide completes.
        move.sceneObject->SetActive(true);
    } else {
        slide->On(Tween::Event::Complete, Bind<&ShrinkButton::HideEntries>(*this));
        leaving.emplace_back(*move.sceneObject);
    }
    for (const Ref<Tween>& tween : {Ref<Tween>(size), Ref<Tween>(slide)}) {
        tween->SetUnscaled(true);
        tweenList.push_back(tween);
    }
}

// Shows entries more clearly the further they have slid out.
void ShrinkButton::FadeEntries() {
    const int way = normalWidth / 2;
    for (const ShrinkTransList& entry : transList) {
        auto* group = entry.sceneObj ? entry.sceneObj->GetComponent<CanvasGroup>() : nullptr;
        const auto* move = entry.move ? entry.move->GetComponent<RectTransform>() : nullptr;
        // With a way of 50, x -20 gives alpha 0.4. Without a width there is nothing to divide by,
        // so entries are opaque.
        if (group && move) group->alpha = way > 0 ? std::abs(move->GetAnchoredPosition().x) / static_cast<float>(way) : 1;
    }
}

// Hides all entries at once, as all arrive in the same frame.
void ShrinkButton::HideEntries() {
    leaving.clear();
    for (const ShrinkTransList& entry : transList)
        if (entry.sceneObj && entry.move) entry.move->SetActive(false);
}

bool ShrinkButton::GetRedPoint() const {
    return std::ranges::any_of(transList, [](const ShrinkTransList& entry) {
        // The dot counts by its own switch, even under a hidden parent, while its entry must be
        // active with all its parents.
        return entry.redPoint && entry.redPoint->IsActiveSelf() && entry.sceneObj && entry.sceneObj->IsActiveInHierarchy();
    });
}

void ShrinkButton::CheckRedPoint() {
    if (redPoint) redPoint->SetActive(GetRedPoint());
}

} // namespace Client
