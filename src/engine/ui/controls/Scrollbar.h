#pragma once

#include "engine/object/EngineEvent.h"
#include "engine/ui/controls/SlidingControl.h"

namespace Engine::UI {

// A control for scrolling. Its handle is as long as the part of the whole that can be seen.
class Scrollbar : public SlidingControl {
    ENGINE_TYPE(Scrollbar, SlidingControl)

public:
    struct ScrollEvent : EngineEvent<float> {};
    ScrollEvent onValueChanged;

    float GetValue() const { return value; }
    void SetValue(float wanted);
    float GetSize() const { return size; }
    void SetSize(float wanted) { SetWithoutNotify(value, wanted); }
    void SetWithoutNotify(float newValue, float newSize);

protected:
    float GetHandlePosition() const override { return value * (1 - size); }
    void MoveTo(float position) override;
    void PressBeside(float position) override { SetValue(value + (position < GetHandlePosition() ? -size : size)); }
    void ShowValue() override;

private:
    float value = 0, size = 0.2f;
};

} // namespace Engine::UI
