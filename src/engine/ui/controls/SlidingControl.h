#pragma once

#include "engine/ui/controls/Selectable.h"
#include "engine/ui/layout/LayoutUtility.h"

namespace Engine::UI {

// A handle that fingers move along a track: what sliders and scrollbars share. Places on the track go from 0 to 1 in its direction.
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
    virtual float GetPlace() const = 0;      // of the handle
    virtual void MoveTo(float place) = 0;
    virtual void PressBeside(float place) = 0; // not on the handle
    virtual void ShowValue() = 0;
    void Stretch(RectTransform& part, float start, float end) const; // by its anchors, along the track
    void OnEnable() override;

private:
    Direction direction = Direction::LeftToRight;
    Ref<RectTransform> handleRect;
    float grip = 0; // from the handle's place to the finger

    Axis GetAxis() const { return direction < Direction::BottomToTop ? Axis::Horizontal : Axis::Vertical; }
    bool IsReversed() const { return direction == Direction::RightToLeft || direction == Direction::TopToBottom; }
    bool FindPlace(const PointerEventData& data, float& place) const;
};

ENGINE_ENUM(SlidingControl::Direction, LeftToRight, RightToLeft, BottomToTop, TopToBottom)

} // namespace Engine::UI
