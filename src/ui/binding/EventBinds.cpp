/*
 * Connects UI input to named events of a UIEventTable. OnCreate picks the table first, and only
 * then can subclasses check their event names, so an override must call its base before anything
 * else. At run time pointer handlers, control listeners or the check in each frame call Raise,
 * which finds the signal and invokes it. Control listeners are attached in OnEnable and removed in
 * OnDisable, so a disabled bind hears nothing from its control.
 */
#include "ui/binding/EventBinds.h"

#include "core/files/PathUtilities.h"
#include "engine/input/Input.h"
#include "engine/platform/Debug.h"

namespace Kestrom {

ENGINE_DESCRIBE(UIEventBind) { type.Field("eventTable", &UIEventBind::eventTable); }
ENGINE_DESCRIBE(UIEventBindPointer) { type.Field("eventName", &UIEventBindPointer::eventName); }
ENGINE_DESCRIBE(UIEventBindClick) {}
ENGINE_DESCRIBE(UIEventBindPressDown) {}
ENGINE_DESCRIBE(UIEventBindPressUp) {}
ENGINE_DESCRIBE(UIEventBindTouch) {
    type.Field("downEventName", &UIEventBindTouch::downEventName).Field("upEventName", &UIEventBindTouch::upEventName);
}
ENGINE_DESCRIBE(UIEventBindToggle) { type.Field("eventName", &UIEventBindToggle::eventName); }
ENGINE_DESCRIBE(UIEventBindSlider) { type.Field("eventName", &UIEventBindSlider::eventName); }
// The described name differs from the member, which UIEventBindValue shares among its subclasses.
ENGINE_DESCRIBE(UIEventBindDropdown) { type.Field("valueChangedEventName", &UIEventBindDropdown::eventName); }
ENGINE_DESCRIBE(UIEventBindInputField) {
    type.Field("valueChangedEventName", &UIEventBindInputField::eventName)
        .Field("endEditEventName", &UIEventBindInputField::endEditEventName);
}
ENGINE_DESCRIBE(UIEventBindInputFieldKey) { type.Field("keyEvents", &UIEventBindInputFieldKey::keyEvents); }
void UIEventBindInputFieldKey::FocusKeyEvent::Describe(TypeBuilder<FocusKeyEvent>& type) {
    type.Field("eventName", &FocusKeyEvent::eventName).Field("keyCode", &FocusKeyEvent::keyCode);
}

// An assigned table wins over the nearest one above. If there is neither, table stays null and
// FindEvent finds nothing.
void UIEventBind::OnCreate() { table = eventTable ? eventTable.Get() : GetComponentInParent<UIEventTable>(true); }

void UIEventBind::WarnOfMissing(const std::string& name) const {
    const std::string own = Client::PathUtilities::GetSceneObjectHierarchyPath(*sceneObject);
    const std::string remedy = table ? "add it to the events of " + table->GetName() : "put a UIEventTable above it";
    Debug::LogWarning("Can not find event: " + name + ", which " + own + " raises: " + remedy, this);
}

void UIEventBind::Raise(const std::string& name, const std::vector<Script::Any>& arguments) const {
    // The name is looked up at each raise, and a missing one is passed over silently.
    if (Signal* signal = FindEvent(name)) signal->Invoke(arguments);
}

void UIEventBindPointer::OnCreate() {
    UIEventBind::OnCreate();
    Expect(eventName);
    selectable = GetComponent<UI::Selectable>();
}

void UIEventBindPointer::RaiseIfInteractable() const {
    // Asked at each event, so a control that becomes non-interactable later falls silent. Without
    // a Selectable the event is raised regardless.
    if (!selectable || selectable->GetInteractable()) Raise(eventName);
}

void UIEventBindTouch::OnCreate() {
    UIEventBind::OnCreate();
    Expect(downEventName);
    Expect(upEventName);
}

void UIEventBindInputField::OnCreate() {
    UIEventBindValue::OnCreate();
    Expect(endEditEventName);
}

void UIEventBindInputField::OnEnable() {
    UIEventBindValue::OnEnable();
    if (control) control->onEndEdit.AddListener(Bind<&UIEventBindInputField::TellEnd>(*this));
}

void UIEventBindInputField::OnDisable() {
    UIEventBindValue::OnDisable();
    // Must name the same method and object as in OnEnable, so that the listener is recognised.
    if (control) control->onEndEdit.RemoveListener(Bind<&UIEventBindInputField::TellEnd>(*this));
}

void UIEventBindInputFieldKey::OnCreate() {
    UIEventBind::OnCreate();
    inputField = GetComponent<UI::InputField>();
    // Expect is not used here, so an empty name is looked up too instead of being passed over.
    for (const FocusKeyEvent& one : keyEvents)
        if (!FindEvent(one.eventName)) WarnOfMissing(one.eventName);
}

void UIEventBindInputFieldKey::OnFrame() {
    if (!inputField || !inputField->IsFocused()) return;
    // Entries that share a key each raise their event, in list order.
    for (const FocusKeyEvent& one : keyEvents)
        if (Input::GetKeyUp(one.keyCode)) Raise(one.eventName);
}

} // namespace Kestrom
