/*
 * Invokes onClick for a click with the left button, provided that CanAct agrees at that moment.
 */
#include "engine/ui/controls/Button.h"

namespace Engine::UI {

ENGINE_DESCRIBE(Button) { type.Field("onClick", &Button::onClick); }

void Button::OnPointerClick(PointerEventData& data) {
    if (data.button == PointerEventData::InputButton::Left) Click();
}

void Button::Click() {
    if (CanAct()) onClick.Invoke();
}

} // namespace Engine::UI
