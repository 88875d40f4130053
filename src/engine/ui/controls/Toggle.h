#pragma once

#include "engine/object/EngineEvent.h"
#include "engine/scene/Callbacks.h"
#include "engine/ui/controls/Selectable.h"

namespace Engine::UI {

class ToggleGroup;

// A control that is on or off.
class Toggle : public Selectable, public ReadyFirst {
    ENGINE_TYPE(Toggle, Selectable)

public:
    struct ToggleEvent : EngineEvent<bool> {};
    enum class ToggleTransition { None = 0, Fade = 1 };

    ToggleEvent onValueChanged;

    bool IsOn() const { return isOn; }
    void SetIsOn(bool on);
    ToggleGroup* GetGroup() const { return group.Get(); }
    void SetGroup(ToggleGroup* value);
    Graphic* GetGraphic() const { return graphic.Get(); } // shown while it is on
    void SetGraphic(Graphic* value);
    void SetToggleTransition(ToggleTransition value) { toggleTransition = value; } // how that comes and goes

    void OnPointerClick(PointerEventData& data) override;
    void OnSubmit(BaseEventData&) override { Flip(); }
    void Rebuild() { Show(true); } // shows the value at once

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class ToggleGroup;
    bool isOn = false;
    Ref<Graphic> graphic;
    Ref<ToggleGroup> group;
    ToggleTransition toggleTransition = ToggleTransition::Fade;
    int chosen = 0; // while it was hidden, until others open after it: the number of that choice among those of all toggles

    void GetReady() override;
    void Flip();
    void Show(bool instant);
};

ENGINE_ENUM(Toggle::ToggleTransition, None, Fade)

// Lets only one of its toggles be on: the last one that was chosen or opened. Of those that open together, it is the one that was chosen
// last while they were hidden.
class ToggleGroup : public EventSystems::UIBehaviour {
    ENGINE_TYPE(ToggleGroup, EventSystems::UIBehaviour)

public:
    bool allowSwitchOff = false; // the last one can be clicked off

    bool AnyTogglesOn() const;

private:
    friend class Toggle;
    std::vector<Toggle*> toggles; // enabled ones

    void Join(Toggle& toggle);
    void Leave(Toggle& toggle) { std::erase(toggles, &toggle); }
    void ForgetChoices(); // of those that are open, as others open now
    void SwitchOthersOff(const Toggle& toggle);
};

} // namespace Engine::UI
