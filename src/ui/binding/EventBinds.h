#pragma once

#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/Slider.h"
#include "ui/binding/UITables.h"

// Binds that report to scripts what players do: each raises an event of the screen's table, and scripts listen to the event instead of to
// the control. An event that the table lacks is never raised. A warning names it once, when the bind is created.

namespace Kestrom {

class UIEventBind : public ScriptBehaviour {
    ENGINE_TYPE(UIEventBind, ScriptBehaviour)

public:
    Ref<UIEventTable> eventTable; // in place of the nearest one above

    Signal* FindEvent(const std::string& name) const { return table ? table->GetEventSignal(name) : nullptr; }

protected:
    UIEventBind() = default;

    void OnCreate() override;
    void Expect(const std::string& name) const { // an empty name is fine
        if (!name.empty() && !FindEvent(name)) WarnOfMissing(name);
    }
    void WarnOfMissing(const std::string& name) const;
    void Raise(const std::string& name, const std::vector<Script::Any>& arguments = {}) const;

private:
    Ref<UIEventTable> table; // in use; a copy of the bind looks for its own
};

// Pointers.

// Raises nothing while the control beside it is not interactable. Other objects always raise their events.
class UIEventBindPointer : public UIEventBind, public EventSystems::EventReceiver {
    ENGINE_TYPE(UIEventBindPointer, UIEventBind)

public:
    std::string eventName;

protected:
    UIEventBindPointer() = default;
    void OnCreate() override;
    void RaiseIfInteractable() const;

private:
    Ref<UI::Selectable> selectable;
};

class UIEventBindClick : public UIEventBindPointer {
    ENGINE_TYPE(UIEventBindClick, UIEventBindPointer)
    void OnPointerClick(EventSystems::PointerEventData&) override { RaiseIfInteractable(); }
};

class UIEventBindPressDown : public UIEventBindPointer {
    ENGINE_TYPE(UIEventBindPressDown, UIEventBindPointer)
    void OnPointerDown(EventSystems::PointerEventData&) override { RaiseIfInteractable(); }
};

class UIEventBindPressUp : public UIEventBindPointer {
    ENGINE_TYPE(UIEventBindPressUp, UIEventBindPointer)
    void OnPointerUp(EventSystems::PointerEventData&) override { RaiseIfInteractable(); }
};

class UIEventBindTouch : public UIEventBind, public EventSystems::EventReceiver {
    ENGINE_TYPE(UIEventBindTouch, UIEventBind)

public:
    std::string downEventName, upEventName;

private:
    void OnCreate() override;
    void OnPointerDown(EventSystems::PointerEventData&) override { Raise(downEventName); }
    void OnPointerUp(EventSystems::PointerEventData&) override { Raise(upEventName); }
};

// Values.

// Raises an event for each new value of the control beside it.
template <class Control, class Value> class UIEventBindValue : public UIEventBind {
protected:
    std::string eventName;
    Ref<Control> control;

    void OnCreate() override {
        UIEventBind::OnCreate();
        Expect(eventName);
        control = GetComponent<Control>();
    }
    void OnEnable() override {
        if (control) control->onValueChanged.AddListener(Bind<&UIEventBindValue::OnValueChanged>(*this));
    }
    void OnDisable() override {
        if (control) control->onValueChanged.RemoveListener(Bind<&UIEventBindValue::OnValueChanged>(*this));
    }

private:
    void OnValueChanged(Value value) { Raise(eventName, {value}); }
};

class UIEventBindToggle : public UIEventBindValue<UI::Toggle, bool> {
    ENGINE_TYPE(UIEventBindToggle, UIEventBind)
};
class UIEventBindSlider : public UIEventBindValue<UI::Slider, float> {
    ENGINE_TYPE(UIEventBindSlider, UIEventBind)
};
class UIEventBindDropdown : public UIEventBindValue<UI::Dropdown, int> {
    ENGINE_TYPE(UIEventBindDropdown, UIEventBind)
};

class UIEventBindInputField : public UIEventBindValue<UI::InputField, std::string> {
    ENGINE_TYPE(UIEventBindInputField, UIEventBind)

public:
    std::string endEditEventName;

private:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void TellEnd(std::string text) { Raise(endEditEventName, {text}); }
};

// Keys that go up while a text is typed.
class UIEventBindInputFieldKey : public UIEventBind {
    ENGINE_TYPE(UIEventBindInputFieldKey, UIEventBind)

public:
    struct FocusKeyEvent {
        std::string eventName;
        KeyCode keyCode = KeyCode::None;

        static void Describe(TypeBuilder<FocusKeyEvent>& type);
    };
    std::vector<FocusKeyEvent> keyEvents;

private:
    Ref<UI::InputField> inputField;

    void OnCreate() override;
    void OnFrame() override;
};

} // namespace Kestrom
