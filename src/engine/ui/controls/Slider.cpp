/*
 * Keeps a value within its range, in whole numbers if wanted, and shows it by a fill, a handle or
 * both. Changes of the range pass the value through SetValue again, so listeners hear if it had to
 * move.
 */
#include "engine/ui/controls/Slider.h"

namespace Engine::UI {

ENGINE_DESCRIBE(Slider) {
    type.Field("fillRect", &Slider::fillRect)
        .Field("minValue", &Slider::minValue)
        .Field("maxValue", &Slider::maxValue)
        .Field("wholeNumbers", &Slider::wholeNumbers)
        .Field("value", &Slider::value)
        .Field("onValueChanged", &Slider::onValueChanged);
}

void Slider::SetValueWithoutNotify(float wanted) {
    const float inRange = std::max(minValue, std::min(wanted, maxValue));
    value = wholeNumbers ? Maths::Round(inRange) : inRange;
    ShowValue();
}

void Slider::SetValue(float wanted) {
    const float former = value;
    SetValueWithoutNotify(wanted);
    if (value != former) onValueChanged.Invoke(value);
}

void Slider::SetMinValue(float wanted) {
    minValue = wanted;
    // With value 2, a new minimum of 5 moves the value to 5 and invokes the event.
    SetValue(value);
}

void Slider::SetMaxValue(float wanted) {
    maxValue = wanted;
    SetValue(value);
}

void Slider::SetWholeNumbers(bool are) {
    wholeNumbers = are;
    SetValue(value);
}

RectTransform* Slider::GetTrack() const {
    // Without a handle the fill's parent is the track, so a bare fill can be dragged, too.
    if (RectTransform* track = SlidingControl::GetTrack()) return track;
    return fillRect ? fillRect->GetParentRect() : nullptr;
}

void Slider::ShowValue() {
    const float position = GetNormalizedValue();
    if (fillRect) Stretch(*fillRect, 0, position);
    if (GetHandleRect()) Stretch(*GetHandleRect(), position, position);
}

} // namespace Engine::UI
