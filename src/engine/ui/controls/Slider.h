/*
 * Maps a number between minValue and maxValue to a position from 0 to 1 on the track and back,
 * while SlidingControl handles the fingers.
 */
#pragma once

#include "engine/object/EngineEvent.h"
#include "engine/ui/controls/SlidingControl.h"

namespace Engine::UI {

class Slider : public SlidingControl {
    ENGINE_TYPE(Slider, SlidingControl)

public:
    struct SliderEvent : EngineEvent<float> {};
    SliderEvent onValueChanged;

    float GetValue() const { return value; }
    void SetValue(float wanted);
    void SetValueWithoutNotify(float wanted);
    float GetMinValue() const { return minValue; }
    void SetMinValue(float wanted);
    float GetMaxValue() const { return maxValue; }
    void SetMaxValue(float wanted);
    void SetWholeNumbers(bool are);
    float GetNormalizedValue() const { return Maths::InverseLerp(minValue, maxValue, value); }

protected:
    RectTransform* GetTrack() const override;
    float GetHandlePosition() const override { return GetNormalizedValue(); }
    // In a range from 10 to 20, position 0.25 gives 12.5. SetValue then limits it and rounds it if
    // only whole numbers are allowed.
    void MoveTo(float position) override { SetValue(Maths::Lerp(minValue, maxValue, position)); }
    // Jumps to the finger at once, where a scrollbar moves by one handle length.
    void PressBeside(float position) override { MoveTo(position); }
    void ShowValue() override;

private:
    Ref<RectTransform> fillRect; // reaches from the start to the value
    float minValue = 0, maxValue = 1, value = 0;
    bool wholeNumbers = false;
};

} // namespace Engine::UI
