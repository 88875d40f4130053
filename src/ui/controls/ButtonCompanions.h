#pragma once

#include "assets/AssetID.h"
#include "engine/object/Actions.h"
#include "engine/tween/Tween.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/Toggle.h"
#include "ui/effects/MaterialEffects.h"

// Buttons that report more, and components that improve the feel of controls beside them.

namespace Kestrom {

// A button that reports its state.
class ButtonEx : public UI::Button {
    ENGINE_TYPE(ButtonEx, UI::Button)

public:
    Sys::Action<> ToNormalEvent, ToHighlightedEvent, ToPressedEvent, ToDisabledEvent;

protected:
    void DoStateTransition(SelectionState state, bool instant) override;
};

// Turns a picture grey with the state of the button beside it.
class ButtonTransition : public ScriptBehaviour {
    ENGINE_TYPE(ButtonTransition, ScriptBehaviour)

public:
    Ref<UIGrayscale> gryascale;
    int normalGray = 255, highlightedGray = 255, pressedGray = 255, disabledGray = 0; // 255: no colour is left

private:
    template <int ButtonTransition::*Grey> void Show();
    void OnCreate() override;
    void OnEnable() override;
};

// Shows what is hidden and hides what is shown, whenever the button is clicked or the toggle goes on.
class ButtonActivator : public ScriptBehaviour {
    ENGINE_TYPE(ButtonActivator, ScriptBehaviour)

public:
    std::vector<Ref<SceneObject>> objects;

private:
    void Flip();
    void OnToggle(bool isOn);
    void OnCreate() override;
};

// Lets the scripts play a sound at each click.
class ClickSound : public ScriptBehaviour, public EventSystems::EventReceiver {
    ENGINE_TYPE(ClickSound, ScriptBehaviour)

public:
    AssetID audioAsset;

    void OnPointerClick(EventSystems::PointerEventData&) override;
};

} // namespace Kestrom

namespace Client {

// Shrinks its object while it is pressed.
class ButtonClickScale : public ScriptBehaviour, public EventSystems::EventReceiver {
    ENGINE_TYPE(ButtonClickScale, ScriptBehaviour)

public:
    float ClickUpScale = 1, ClickDownScale = 0.9f;
    bool IgnoreScaleTime = true;
    EngineEvent<bool> OnPointDownCallback; // whether it is pressed now

    void OnPointerDown(EventSystems::PointerEventData&) override;
    void OnPointerUp(EventSystems::PointerEventData&) override;

private:
    Ref<Tweening::Tween> tween;

    void ScaleTo(float scale);
    void ResetScale() { transform->SetLocalScale({ClickUpScale, ClickUpScale, ClickUpScale}); }
    void OnCreate() override;
    void OnDisable() override;
};

// Brings its object before its siblings while it is pressed.
class PressActivator : public ScriptBehaviour, public EventSystems::EventReceiver {
    ENGINE_TYPE(PressActivator, ScriptBehaviour)

public:
    int count = 0; // of the siblings that it goes before; 0: all that there are at first

    void OnPointerDown(EventSystems::PointerEventData&) override { SetPressed(true); }
    void OnPointerUp(EventSystems::PointerEventData&) override { SetPressed(false); }
    void OnPointerEnter(EventSystems::PointerEventData&) override { Move(true); }
    void OnPointerExit(EventSystems::PointerEventData&) override { Move(false); }

private:
    bool isPressed = false;
    int place = 0;

    void SetPressed(bool is);
    void Move(bool isInFront) const; // while it is pressed
    void OnStart() override;
    void OnDisable() override;
};

// A dropdown that reports whether its list is open.
class DropdownEx : public UI::Dropdown {
    ENGINE_TYPE(DropdownEx, UI::Dropdown)

public:
    std::vector<Ref<SceneObject>> activeSceneObject, inactiveSceneObject; // shown, and hidden, while it is
    Sys::Action<bool> OnShowStatusChange;

    bool GetListShowStatus() const { return listShowStatus; }
    void SetListShowStatus(bool isShown);

protected:
    Ref<SceneObject> CreateDropdownList() override;
    void DestroyDropdownList(SceneObject& object) override;

private:
    bool listShowStatus = false;
};

// Hides its object after a while.
class DelaySetDisactive : public ScriptBehaviour {
    ENGINE_TYPE(DelaySetDisactive, ScriptBehaviour)

public:
    float delayTime = 5; // seconds of game time

private:
    RoutineHandle routine;

    Routine HideLater();
    void OnEnable() override;
};

} // namespace Client
