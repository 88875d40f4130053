/*
 * Opens and closes the sections of an accordion and scrolls an opened one into view. A toggle's
 * change goes to `Follow`, which either calls `Show` at once or leaves the way there to `Move`,
 * frame by frame. While a section opens, `Move` asks for a scroll target, which `OnLateFrame`
 * finds and `Scroll` approaches from the next frame on. `Show` sets the state at rest in both
 * cases.
 */
#include "ui/lists/Accordion.h"

#include "engine/platform/Time.h"
#include "engine/ui/layout/LayoutRebuilder.h"

#include <algorithm>

namespace Kestrom {

ENGINE_DESCRIBE(Accordion) {
    type.Field("transitionType", &Accordion::transitionType).Field("transitionDuration", &Accordion::transitionDuration);
}
ENGINE_DESCRIBE(AccordionElement) {
    type.Field("content", &AccordionElement::content);
    CopyNotes(&AccordionElement::gap);
}

void AccordionElement::OnCreate() {
    if (content) contentLayout = content->GetComponent<UI::HorizontalOrVerticalLayoutGroup>();
    // The spacing is animated later, so the original is kept to go back to.
    if (contentLayout) gap.Keep(contentLayout->GetSpacing());
    SetTransition(Transition::None);
    SetToggleTransition(ToggleTransition::None);
    accordion = GetComponentInParent<Accordion>(true);
    scrollRect = GetComponentInParent<UI::ScrollRect>(true);
    onValueChanged.AddListener(Bind<&AccordionElement::Follow>(*this));
    if (content) Show(IsOn());
}

float AccordionElement::GetExpandedHeight() const {
    if (!content) return 0;
    const float height = content->GetPreferredHeight();
    // Lifts the fixed height, which may be 0 or halfway at this moment, so that the layout tells
    // the natural one. It is put back after measuring.
    content->SetPreferredHeight(-1);
    UI::LayoutRebuilder::ForceRebuildLayoutImmediate(*content->GetRectTransform());
    const float natural = UI::LayoutUtility::GetPreferredSize(*content->GetRectTransform(), UI::Axis::Vertical);
    content->SetPreferredHeight(height);
    return natural;
}

void AccordionElement::Show(bool isOn) {
    if (contentLayout) contentLayout->SetSpacing(*gap);
    content->sceneObject->SetActive(isOn);
    // An open section leaves its height to the layout again, so it can grow with its content.
    SetHeight(isOn ? -1 : 0);
}

void AccordionElement::Follow(bool isOn) {
    if (!content) return;
    const bool takesTime = accordion && accordion->transitionType == Accordion::Transition::Tween && accordion->transitionDuration > 0;
    // A switch halfway drops the old movement, and `Move` measures again for the new one.
    change.reset();
    leaving.reset();
    isMoving = takesTime;
    if (!takesTime) return Show(isOn);
    isOpening = isOn;
    // Above zero here, so `Move` can divide by it.
    length = left = accordion->transitionDuration;
    askedIn = Time::GetFrameCount();
    if (!isOn) {
        leaving.emplace(*content->sceneObject);
        return;
    }
    content->sceneObject->SetActive(true); // to be measured, with its gaps
    if (contentLayout) contentLayout->SetSpacing(*gap);
}

void AccordionElement::OnFrame() {
    if (GetGroup() && !IsOn() && GetGroup()->AnyTogglesOn()) scrollTarget.reset(); // another section is opening
    Scroll();
    if (isMoving && content) Move();
}

void AccordionElement::Scroll() {
    if (!scrollTarget || !scrollRect) return;
    constexpr float speed = 2.5f; // contents a second
    const float now = scrollRect->GetVerticalNormalizedPosition(), way = *scrollTarget - now, step = Time::GetDeltaTime() * speed;
    // The last step lands exactly on the target instead of swinging around it. At 0.02 seconds a
    // frame, a step is 0.05 of the way from top to bottom.
    scrollRect->SetVerticalNormalizedPosition(std::abs(way) <= step ? *scrollTarget : now + std::copysign(step, way));
    if (std::abs(way) <= step) scrollTarget.reset();
}

void AccordionElement::Move() {
    // Measures in a later frame than the switch, and only once for each movement.
    if (!change && Time::GetFrameCount() > askedIn) {
        const float height = GetExpandedHeight();
        change = isOpening ? Change{0, height, 0, *gap} : Change{height, 0, *gap, 0};
    }
    if (!change) return;
    // Goes from 0 to 1: with 0.1 of 0.3 seconds left it is two thirds, so a section of 300 that
    // opens is 200 high.
    const float part = 1 - left / length;
    SetHeight(Maths::Lerp(change->heightFrom, change->heightTo, part));
    if (contentLayout) contentLayout->SetSpacing(Maths::Lerp(change->gapFrom, change->gapTo, part));
    left -= Time::GetDeltaTime();
    if (left <= 0) {
        Show(isOpening);
        leaving.reset();
        isMoving = false;
    }
    // Asked for in every step, as the target moves with the growing height. Without a transition
    // this is not reached, so nothing scrolls.
    isScrollDue = isOpening;
}

// Only when the others have moved, too: one that closes below this one changes the way.
void AccordionElement::OnLateFrame() {
    if (std::exchange(isScrollDue, false) && scrollRect) FindScrollTarget();
}

// Scrolls so that the section ends with the view, or begins with it if it is longer. There is no target if all of it is in view.
void AccordionElement::FindScrollTarget() {
    const RectTransform* list = scrollRect->GetContent();
    if (!list) return;
    const auto* group = list->GetComponent<UI::HorizontalOrVerticalLayoutGroup>();
    float sum = 0, top = 0, bottom = 0;
    for (const Ref<SceneObject>& child : list->Children()) {
        auto* rectangle = Cast<RectTransform>(child->transform);
        if (!rectangle || !child->IsActiveSelf()) continue;
        if (sum > 0 && group) sum += group->GetSpacing();
        // The section reaches from the top of this element to the bottom of its content, both of
        // which are looked for among the list's own children. If the content is not there or not
        // active, `bottom` stays 0 and nothing scrolls.
        if (child.Get() == sceneObject) top = sum;
        sum += UI::LayoutUtility::GetPreferredSize(*rectangle, UI::Axis::Vertical);
        if (child.Get() == content->sceneObject) bottom = sum;
    }
    const float room = scrollRect->GetView().GetRect().height, excess = sum - room;
    if (excess <= 0 || bottom == 0) return;
    // The scroll position is 1 at the top and 0 at the bottom, so it is turned into a distance
    // from the top.
    const float offset = excess * (1 - scrollRect->GetVerticalNormalizedPosition());
    if (top >= offset && bottom <= room + offset) return;
    // In a list of 1000 with a view of 400, a section from 500 to 700 has to start the view at 300
    // of 600, which gives 0.5. Near the top `bottom - room` may be negative, and the clamp makes
    // that 1.
    scrollTarget = Maths::Clamp01(1 - (room > bottom - top ? bottom - room : top) / excess);
}

} // namespace Kestrom
