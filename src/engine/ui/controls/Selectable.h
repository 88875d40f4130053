#pragma once

#include "engine/animation/Animator.h"
#include "engine/ui/events/EventReceiver.h"
#include "engine/ui/graphics/Image.h"

namespace Engine::UI {

using EventSystems::AxisEventData;
using EventSystems::BaseEventData;
using EventSystems::PointerEventData;

// The tints that a control gives its graphic, over the graphic's own colour.
struct ColorBlock {
    Color normalColor = Color::white, highlightedColor = {0.96f, 0.96f, 0.96f, 1}, pressedColor = {0.78f, 0.78f, 0.78f, 1},
          selectedColor = {0.96f, 0.96f, 0.96f, 1}, disabledColor = {0.78f, 0.78f, 0.78f, 0.5f};
    float colorMultiplier = 1;
    float fadeDuration = 0.1f; // seconds of real time

    static void Describe(TypeBuilder<ColorBlock>& type);
    bool operator==(const ColorBlock&) const = default;
};

// The sprites that an image shows instead of its own. Where one is null, it shows its own.
struct SpriteState {
    Ref<Sprite> highlightedSprite, pressedSprite, selectedSprite, disabledSprite;

    static void Describe(TypeBuilder<SpriteState>& type);
};

// The triggers that a control sets in the animator beside it.
struct AnimationTriggers {
    std::string normalTrigger = "Normal", highlightedTrigger = "Highlighted", pressedTrigger = "Pressed", selectedTrigger = "Selected",
                disabledTrigger = "Disabled";

    static void Describe(TypeBuilder<AnimationTriggers>& type);
    bool operator==(const AnimationTriggers&) const = default;
};

// A control: it can be pressed, selected and switched off, and shows it.
class Selectable : public EventSystems::UIBehaviour, public EventSystems::EventReceiver {
    ENGINE_TYPE(Selectable, EventSystems::UIBehaviour)

public:
    enum class Transition { None = 0, ColorTint = 1, SpriteSwap = 2, Animation = 3 };
    enum class SelectionState { Normal = 0, Highlighted = 1, Pressed = 2, Selected = 3, Disabled = 4 };

    void Select(); // keys go to it from now on
    bool GetInteractable() const { return interactable; }
    void SetInteractable(bool is);
    bool IsInteractable() const { return interactable && isAllowed; } // the groups above have a say, too
    SelectionState GetState() const;

    Graphic* GetTargetGraphic() const { return targetGraphic.Get(); }
    void SetTargetGraphic(Graphic* value);
    Image* GetImage() const { return Cast<Image>(targetGraphic.Get()); }
    void SetImage(Image* value) { SetTargetGraphic(value); }
    Transition GetTransition() const { return transition; }
    void SetTransition(Transition value);
    const ColorBlock& GetColors() const { return colors; }
    void SetColors(const ColorBlock& value);
    void SetAnimationTriggers(const AnimationTriggers& value);
    Animator* GetAnimator() const { return GetComponent<Animator>(); }

    void OnPointerEnter(PointerEventData& data) override;
    void OnPointerExit(PointerEventData& data) override;
    void OnPointerDown(PointerEventData& data) override;
    void OnPointerUp(PointerEventData& data) override;
    void OnSelect(BaseEventData&) override { FollowState(); }
    void OnDeselect(BaseEventData&) override { FollowState(); }

protected:
    virtual void DoStateTransition(SelectionState state, bool instant);
    bool CanAct() const { return IsActive() && IsInteractable(); }
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override { OnCanvasGroupChanged(); }
    void OnCanvasGroupChanged() override;

private:
    bool interactable = true, isAllowed = true;
    Ref<Graphic> targetGraphic;
    Transition transition = Transition::ColorTint;
    ColorBlock colors;
    SpriteState spriteState;
    AnimationTriggers animationTriggers;
    SelectionState shown = SelectionState::Normal;
    uint32_t inside = 0, held = 0; // a bit for each finger

    void FollowState();
    template <class T> void SetLook(T& field, const T& value);
    void DropLook();
    void Trigger(SelectionState state) const;
};

ENGINE_ENUM(Selectable::Transition, None, ColorTint, SpriteSwap, Animation)

} // namespace Engine::UI
