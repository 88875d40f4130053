/*
 * Drives widgets from the truth of a set of variables. BindVariables resolves each variable by
 * name and registers OnValueChanged with it, then calls it once for the initial state. Each
 * subclass's OnValueChanged asks GetResult anew, which combines the results of the single
 * VariableRefs, and applies the answer to its widget. WidgetOf supplies the widget; where it
 * yields none, that widget is left alone.
 */
#include "ui/binding/BooleanBinds.h"

#include "core/log/LogSystem.h"

#include <algorithm>

namespace Kestrom {

ENGINE_DESCRIBE(UIVariableBindBool) {
    type.Field("booleanLogic", &UIVariableBindBool::booleanLogic).Field("variables", &UIVariableBindBool::variables);
}
void UIVariableBindBool::VariableRef::Describe(TypeBuilder<VariableRef>& type) {
    type.Field("variableName", &VariableRef::variableName)
        .Field("compareMode", &VariableRef::compareMode)
        .Field("referenceInt", &VariableRef::referenceInt)
        .Field("referenceFloat", &VariableRef::referenceFloat)
        .Field("reverse", &VariableRef::reverse);
}

ENGINE_DESCRIBE(UIVariableBindActive) {
    type.Field("transitionMode", &UIVariableBindActive::transitionMode)
        .Field("transitionTime", &UIVariableBindActive::transitionTime)
        .Field("canvasGroup", &UIVariableBindActive::canvasGroup);
}

ENGINE_DESCRIBE(UIVariableBindColor) {
    type.Field("enabledColor", &UIVariableBindColor::enabledColor)
        .Field("disabledColor", &UIVariableBindColor::disabledColor)
        .Field("graphic", &UIVariableBindColor::graphic)
        .Field("shadow", &UIVariableBindColor::shadow)
        .Field("shadowColor", &UIVariableBindColor::shadowColor);
}

ENGINE_DESCRIBE(UIVariableBindGray) {
    type.Field("enabledGray", &UIVariableBindGray::enabledGray)
        .Field("disabledGray", &UIVariableBindGray::disabledGray)
        .Field("grayscale", &UIVariableBindGray::grayscale);
}

ENGINE_DESCRIBE(UIVariableBindInteractable) { type.Field("selectable", &UIVariableBindInteractable::selectable); }
ENGINE_DESCRIBE(UIVariableBindToggle) { type.Field("toggle", &UIVariableBindToggle::toggle); }

ENGINE_DESCRIBE(UIVariableBindImageBool) {
    type.Field("on", &UIVariableBindImageBool::on)
        .Field("off", &UIVariableBindImageBool::off)
        .Field("image", &UIVariableBindImageBool::image);
}

// Conditions.

template <class T> static bool Compares(UIVariableBindBool::CompareModeEnum mode, T value, T reference, bool isEqual) {
    using enum UIVariableBindBool::CompareModeEnum;
    switch (mode) {
    case Less: return value < reference;
    case LessEqual: return value <= reference;
    // Decided by the caller, because floats count as equal when nearly so. The other modes compare
    // exactly, so LessEqual can be false where Equal is true.
    case Equal: return isEqual;
    case Great: return value > reference;
    case GreatEqual: return value >= reference;
    }
    return false;
}

bool UIVariableBindBool::VariableRef::GetResult() const {
    // A variable that was not found fails even with reverse set.
    if (!variable) return false;
    const int whole = variable->GetInteger();
    const float number = variable->GetFloat();
    switch (variable->GetVariableType()) {
    case UIVariableType::Boolean: return variable->GetBoolean() != reverse;
    // The != flips the outcome if reverse is set: for Great and a reference of 3, a value of 5
    // gives true, or false with reverse.
    case UIVariableType::Integer: return Compares(compareMode, whole, referenceInt, whole == referenceInt) != reverse;
    case UIVariableType::Float:
        return Compares(compareMode, number, referenceFloat, Maths::Approximately(number, referenceFloat)) != reverse;
    default:
        // Other types fail regardless of reverse, and log an error at each evaluation.
        LogSystem::GetLogger("VariableRef")
            .LogError("Variable {0} type is {1}, does not support this variable type.", variableName, variable->GetVariableType());
        return false;
    }
}

bool UIVariableBindBool::GetResult() const {
    // An empty list gives true for And and false for Or. Evaluation stops at the first variable
    // that decides the result.
    return booleanLogic == BooleanLogic::And ? std::ranges::all_of(variables, &VariableRef::GetResult)
                                             : std::ranges::any_of(variables, &VariableRef::GetResult);
}

void UIVariableBindBool::BindVariables() {
    for (VariableRef& one : variables) one.variable = Listen(one.variableName, Bind<&UIVariableBindBool::OnValueChanged>(*this));
    // Runs after the loop, when each variable has been looked up. Without it the widgets could
    // keep their initial look until a variable changes.
    OnValueChanged();
}

// Widgets.

void UIVariableBindActive::OnValueChanged() {
    // Without a canvas group there is nothing to fade, so the object is switched at once.
    if (transitionMode == TransitionModeEnum::Instant || !WidgetOf(canvasGroup, *this)) return sceneObject->SetActive(GetResult());
    // The fade acts on the group's object, so this one must be active for the fade to be seen.
    if (canvasGroup->sceneObject != sceneObject) sceneObject->SetActive(true); // the group lies below
    FadeObject(*canvasGroup, GetResult(), transitionTime);
}

void UIVariableBindColor::OnValueChanged() {
    // When a shadow is first found here, its own colour becomes the enabled one. Later calls skip
    // this, or they would pick up disabledColor once it had been applied. A shadow assigned
    // beforehand keeps the configured shadowColor.
    if (!shadow && WidgetOf(shadow, *this)) shadowColor = shadow->GetEffectColor();
    const bool isEnabled = GetResult();
    if (UI::Graphic* shown = WidgetOf(graphic, *this)) shown->SetColor(isEnabled ? enabledColor : disabledColor);
    if (shadow) shadow->SetEffectColor(isEnabled ? shadowColor : disabledColor);
}

void UIVariableBindGray::OnValueChanged() {
    if (WidgetOf(grayscale, *this)) grayscale->SetGrayScale(GetResult() ? enabledGray : disabledGray);
}

void UIVariableBindImageBool::OnValueChanged() {
    if (UI::Image* shown = WidgetOf(image, *this)) shown->SetSprite(GetResult() ? on.Get() : off.Get());
}

void UIVariableBindInteractable::OnValueChanged() {
    if (WidgetOf(selectable, *this)) selectable->SetInteractable(GetResult());
}

void UIVariableBindToggle::OnValueChanged() {
    if (WidgetOf(toggle, *this)) toggle->SetIsOn(GetResult());
}

} // namespace Kestrom
