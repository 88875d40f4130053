/*
 * Keeps a control on or off, fades its graphic to match and lets a group keep one toggle on at a
 * time. Toggles are in their group's list only while enabled. Choices made before a toggle is
 * awake get rising numbers, by which Join settles who stays on.
 */
#include "engine/ui/controls/Toggle.h"

#include "engine/scene/AfterCopy.h"
#include "engine/ui/UiNumbers.h"

#include <algorithm>

namespace Engine::UI {

ENGINE_DESCRIBE(Toggle) {
    type.Field("isOn", &Toggle::isOn)
        .Field("graphic", &Toggle::graphic)
        .Field("group", &Toggle::group)
        .Field("toggleTransition", &Toggle::toggleTransition)
        .Field("onValueChanged", &Toggle::onValueChanged);
    CopyNotes(&Toggle::chosen);
}
ENGINE_DESCRIBE(ToggleGroup) { type.Field("allowSwitchOff", &ToggleGroup::allowSwitchOff); }

void Toggle::SetIsOn(bool on) {
    static int choices = 0;
    if (on && !IsAwake()) chosen = ++choices; // also if it is on already: another one may have been chosen since
    if (isOn == on) return;
    isOn = on;
    // The others go off and tell their listeners before this one reports that it is on.
    if (isOn && group && IsActive()) group->SwitchOthersOff(*this);
    if (isOn != on) return; // a listener of the others has changed it back
    Show(toggleTransition == ToggleTransition::None);
    onValueChanged.Invoke(on);
}

void Toggle::Flip() {
    // Without allowSwitchOff, the toggle that is on can't be clicked off, though SetIsOn still can
    // do it.
    if (CanAct() && !(isOn && group && !group->allowSwitchOff)) SetIsOn(!isOn);
}

void Toggle::OnPointerClick(PointerEventData& data) {
    if (data.button == PointerEventData::InputButton::Left) Flip();
}

void Toggle::Show(bool instant) {
    if (graphic) graphic->FadeTint({1, 1, 1, isOn ? 1.0f : 0.0f}, instant ? 0 : UiNumbers::toggleFade);
}

void Toggle::SetGraphic(Graphic* value) {
    graphic = value;
    Show(true);
}

void Toggle::SetGroup(ToggleGroup* value) {
    if (group == value) return;
    if (group) group->Leave(*this);
    group = value;
    if (!group || !IsAwake()) return;
    // Clears the numbers of the toggles already in the group, so that none of them outranks this
    // one when it joins while on.
    GetReady();
    group->Join(*this);
}

void Toggle::GetReady() {
    if (group) group->ForgetChoices();
}

void Toggle::OnEnable() {
    Selectable::OnEnable();
    Show(true);
    if (group) group->Join(*this);
}

void Toggle::OnDisable() {
    if (group) group->Leave(*this);
    // A choice counts for one opening only.
    chosen = 0;
    Selectable::OnDisable();
}

// Groups.

void ToggleGroup::Join(Toggle& toggle) {
    toggles.push_back(&toggle);
    if (!toggle.IsOn()) return;
    // If toggles with choices 3 and 5 open together, 5 stays on in either order: 3 yields if it
    // joins second, and is switched off if it was first.
    const bool isOutdated =
        std::ranges::any_of(toggles, [&](const Toggle* other) { return other->IsOn() && other->chosen > toggle.chosen; });
    isOutdated ? toggle.SetIsOn(false) : SwitchOthersOff(toggle);
}

void ToggleGroup::ForgetChoices() {
    for (Toggle* toggle : toggles) toggle->chosen = 0;
}

void ToggleGroup::SwitchOthersOff(const Toggle& toggle) {
    const std::vector<Toggle*> now = toggles; // listeners may change the list
    // Looks each pointer up in the current list before using it, as a listener may have made that
    // toggle leave. Once the toggle itself is off again, the rest are left alone.
    for (Toggle* other : now)
        if (other != &toggle && toggle.IsOn() && std::ranges::count(toggles, other)) other->SetIsOn(false);
}

bool ToggleGroup::AnyTogglesOn() const { return std::ranges::any_of(toggles, &Toggle::IsOn); }

} // namespace Engine::UI
