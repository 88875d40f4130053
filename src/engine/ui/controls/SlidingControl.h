#pragma once

#include "engine/ui/controls/Selectable.h"
#include "engine/ui/layout/LayoutUtility.h"

namespace Engine::UI {

// A handle that fingers move along a track: what sliders and scrollbars share. Positions on the track go from 0 to 1 in its direction.
class SlidingControl : public Selectable {
    ENGINE_TYPE(SlidingControl, Selectable)

public:
    enum class Direction { LeftToRight = 0, RightToLeft = 1, BottomToTop = 2, TopToBottom = 3 };

    Direction GetDirection() const { return direction; }
    void SetDirection(Direction value);
    RectTransform* GetHandleRect() const { return handleRect.Get(); }
    void SetHandleRect(RectTransform* value);
    void Rebuild() { ShowValue(); } // puts the handle in its place at once, as every change does

    void OnPointerDown(PointerEventData& data) override;
    void OnDrag(PointerEventData& data) override;

protected:
    SlidingControl() = default;
    virtual RectTransform* GetTrack() const; // the handle's parent
    virtual float GetHandlePosition() const = 0;
    virtual void MoveTo(float position) = 0;
    virtual void PressBeside(float position) = 0; // not on the handle
    virtual void ShowValue() = 0;
    void Stretch(RectTransform& part, float start, float end) const; // by its anchors, along the track
    void OnEnable() override;

private:
    Direction direction = Direction::LeftToRight;
    Ref<RectTransform> handleRect;
    float grip = 0; // from the handle's position to the finger

    Axis GetAxis() const { return direction < Direction::BottomToTop ? Axis::Horizontal : Axis::Vertical; }
    bool IsReversed() const { return direction == Direction::RightToLeft || direction == Direction::TopToBottom; }
    bool FindPosition(const PointerEventData& data, float& position) const;
};

ENGINE_ENUM(SlidingControl::Direction, LeftToRight, RightToLeft, BottomToTop, TopToBottom)

} // namespace Engine::UI
