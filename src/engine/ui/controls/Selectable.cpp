/*
 * Works out a control's state from its interactable flags, the fingers on it and the event
 * system's selection, and shows it as a tint, a sprite or an animator trigger. Callbacks for
 * pointers, selection and groups change those inputs first and then call FollowState, which starts
 * a transition only if the state differs from the one shown last. OnEnable shows the state at once
 * whatever was shown before, and OnDisable takes the look off again.
 */
#include "engine/ui/controls/Selectable.h"

#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/events/EventSystem.h"

namespace Engine::UI {

using EventSystems::EventSystem;

ENGINE_DESCRIBE(Selectable) {
    type.Field("interactable", &Selectable::interactable)
        .Field("targetGraphic", &Selectable::targetGraphic)
        .Field("transition", &Selectable::transition)
        .Field("colors", &Selectable::colors)
        .Field("spriteState", &Selectable::spriteState)
        .Field("animationTriggers", &Selectable::animationTriggers)
        .Requires<RectTransform>();
}

void ColorBlock::Describe(TypeBuilder<ColorBlock>& type) {
    type.Field("normalColor", &ColorBlock::normalColor)
        .Field("highlightedColor", &ColorBlock::highlightedColor)
        .Field("pressedColor", &ColorBlock::pressedColor)
        .Field("selectedColor", &ColorBlock::selectedColor)
        .Field("disabledColor", &ColorBlock::disabledColor)
        .Field("colorMultiplier", &ColorBlock::colorMultiplier)
        .Field("fadeDuration", &ColorBlock::fadeDuration);
}

void SpriteState::Describe(TypeBuilder<SpriteState>& type) {
    type.Field("highlightedSprite", &SpriteState::highlightedSprite)
        .Field("pressedSprite", &SpriteState::pressedSprite)
        .Field("selectedSprite", &SpriteState::selectedSprite)
        .Field("disabledSprite", &SpriteState::disabledSprite);
}

void AnimationTriggers::Describe(TypeBuilder<AnimationTriggers>& type) {
    type.Field("normalTrigger", &AnimationTriggers::normalTrigger)
        .Field("highlightedTrigger", &AnimationTriggers::highlightedTrigger)
        .Field("pressedTrigger", &AnimationTriggers::pressedTrigger)
        .Field("selectedTrigger", &AnimationTriggers::selectedTrigger)
        .Field("disabledTrigger", &AnimationTriggers::disabledTrigger);
}

// State.

Selectable::SelectionState Selectable::GetState() const {
    // The order of these checks is the priority: a selected control under a pressing finger counts
    // as pressed, and one that is switched off is disabled whatever else holds.
    if (!IsInteractable()) return SelectionState::Disabled;
    // The same finger must have gone down here and still be over it. If finger 0 holds (1) and
    // only finger 1 is inside (2), 1 & 2 is 0, so it isn't pressed.
    if (held & inside) return SelectionState::Pressed;
    if (EventSystem::GetSelected() == sceneObject) return SelectionState::Selected;
    return inside ? SelectionState::Highlighted : SelectionState::Normal;
}

void Selectable::FollowState() {
    // While it is inactive nothing is shown and shown stays as it was; OnEnable catches up.
    if (IsActive() && GetState() != shown) DoStateTransition(shown = GetState(), false);
}

void Selectable::SetInteractable(bool is) {
    if (std::exchange(interactable, is) == is) return;
    // This comes after the flag has changed, so whatever asks for the state during the deselection
    // already gets Disabled.
    if (!is && EventSystem::GetSelected() == sceneObject) EventSystem::SetSelected(nullptr);
    FollowState();
}

void Selectable::OnCanvasGroupChanged() {
    isAllowed = CanvasGroup::IsInteractable(*this);
    FollowState();
}

void Selectable::OnEnable() {
    // GetState depends on this through IsInteractable, so it has to be read first.
    isAllowed = CanvasGroup::IsInteractable(*this);
    DoStateTransition(shown = GetState(), true);
}

void Selectable::OnDisable() {
    // Forgets the fingers, or the control could come back highlighted or pressed by ones that have
    // long gone.
    inside = held = 0;
    if (EventSystem::GetSelected() == sceneObject) EventSystem::SetSelected(nullptr);
    DropLook();
}

// Pointers.

static uint32_t BitOf(const PointerEventData& data) {
    // The mask keeps the shift below 32, so ids that are 32 apart share a bit, and -1 takes bit
    // 31. Other buttons give 0, which makes entering and leaving with them change nothing.
    return data.button == PointerEventData::InputButton::Left ? 1u << (data.pointerId & 31) : 0;
}

void Selectable::OnPointerEnter(PointerEventData& data) {
    inside |= BitOf(data);
    FollowState();
}

void Selectable::OnPointerExit(PointerEventData& data) {
    inside &= ~BitOf(data);
    FollowState();
}

void Selectable::OnPointerDown(PointerEventData& data) {
    if (!BitOf(data)) return;
    held |= BitOf(data);
    // Selected before the state is followed, so that a press leads straight to Pressed, and to
    // Selected once the finger lifts.
    if (CanAct()) Select();
    FollowState();
}

void Selectable::OnPointerUp(PointerEventData& data) {
    // Clears this finger's bit alone: another one that still holds the control keeps it pressed.
    held &= ~BitOf(data);
    FollowState();
}

void Selectable::Select() { EventSystem::SetSelected(sceneObject); }

// Looks.

void Selectable::DoStateTransition(SelectionState state, bool instant) {
    // Comes before the check of the graphic, as triggers need only an animator.
    if (transition == Transition::Animation) return Trigger(state);
    if (!targetGraphic) return;
    if (transition == Transition::ColorTint) {
        // In the order of SelectionState, whose values are the indices; a new state needs its
        // place here, among the sprites and among the triggers.
        const Color tints[] = {colors.normalColor, colors.highlightedColor, colors.pressedColor, colors.selectedColor,
                               colors.disabledColor};
        targetGraphic->FadeTint(tints[static_cast<int>(state)] * colors.colorMultiplier, instant ? 0 : colors.fadeDuration);
    } else if (transition == Transition::SpriteSwap) {
        // Null for Normal takes the override off, so the image shows its own sprite again.
        const Ref<Sprite> sprites[] = {nullptr, spriteState.highlightedSprite, spriteState.pressedSprite, spriteState.selectedSprite,
                                       spriteState.disabledSprite};
        if (Image* image = GetImage()) image->SetOverrideSprite(sprites[static_cast<int>(state)].Get());
    }
}

// Resets the other triggers, as the animator may not have used them yet and would enter their states later.
void Selectable::Trigger(SelectionState state) const {
    Animator* animator = GetAnimator();
    if (!animator) return;
    const std::string* triggers[] = {&animationTriggers.normalTrigger, &animationTriggers.highlightedTrigger,
                                     &animationTriggers.pressedTrigger, &animationTriggers.selectedTrigger,
                                     &animationTriggers.disabledTrigger};
    for (const std::string* trigger : triggers) animator->ResetTrigger(*trigger);
    animator->SetTrigger(*triggers[static_cast<int>(state)]);
}

void Selectable::DropLook() {
    // Undoes what the current transition has put on, so it must run while the transition and the
    // graphic are still the old ones.
    if (transition == Transition::Animation) Trigger(SelectionState::Normal);
    if (transition == Transition::ColorTint && targetGraphic) targetGraphic->FadeTint(Color::white, 0);
    if (transition == Transition::SpriteSwap && GetImage()) GetImage()->SetOverrideSprite(nullptr);
}

// Changes one of the fields that make up the look. The old look goes first, while the field still
// has its former value: otherwise a replaced graphic would keep its tint for good. Then the state
// shown last is applied at once, without a fade. An inactive control only stores the value, as
// OnEnable will show it.
template <class T> void Selectable::SetLook(T& field, const T& value) {
    if (IsActive()) DropLook();
    field = value;
    if (IsActive()) DoStateTransition(shown, true);
}
void Selectable::SetTargetGraphic(Graphic* value) { SetLook(targetGraphic, Ref<Graphic>(value)); }
void Selectable::SetTransition(Transition value) { SetLook(transition, value); }
void Selectable::SetColors(const ColorBlock& value) { SetLook(colors, value); }
void Selectable::SetAnimationTriggers(const AnimationTriggers& value) { SetLook(animationTriggers, value); }

} // namespace Engine::UI
