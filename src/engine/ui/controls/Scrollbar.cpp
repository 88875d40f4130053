/*
 * Keeps a value and a handle size, both clamped to 0 to 1, and stretches the handle over that
 * share of its track.
 */
#include "engine/ui/controls/Scrollbar.h"

namespace Engine::UI {

ENGINE_DESCRIBE(Scrollbar) {
    type.Field("value", &Scrollbar::value).Field("size", &Scrollbar::size).Field("onValueChanged", &Scrollbar::onValueChanged);
}

void Scrollbar::SetWithoutNotify(float newValue, float newSize) {
    value = Maths::Clamp01(newValue);
    size = Maths::Clamp01(newSize);
    ShowValue();
}

void Scrollbar::SetValue(float wanted) {
    const float former = value;
    SetWithoutNotify(wanted, size);
    if (value != former) onValueChanged.Invoke(value);
}

void Scrollbar::MoveTo(float position) {
    // Undoes GetHandlePosition: with size 0.2, position 0.4 gives value 0.5. At size 1 it would
    // divide by 0.
    if (size < 1) SetValue(position / (1 - size));
}

void Scrollbar::ShowValue() {
    if (GetHandleRect()) Stretch(*GetHandleRect(), GetHandlePosition(), GetHandlePosition() + size);
}

} // namespace Engine::UI
