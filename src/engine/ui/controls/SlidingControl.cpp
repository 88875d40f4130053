/*
 * Turns presses and drags into positions from 0 to 1 along a track and leaves their meaning to the
 * derived classes, through MoveTo and PressBeside. Reversed directions are turned round in
 * FindPosition on the way in and in Stretch on the way out, so derived classes needn't know of
 * them.
 */
#include "engine/ui/controls/SlidingControl.h"

#include "engine/ui/canvas/RectTransformUtility.h"

namespace Engine::UI {

ENGINE_DESCRIBE(SlidingControl) { type.Field("direction", &SlidingControl::direction).Field("handleRect", &SlidingControl::handleRect); }

void SlidingControl::SetDirection(Direction value) {
    direction = value;
    ShowValue();
}

void SlidingControl::SetHandleRect(RectTransform* value) {
    handleRect = value;
    ShowValue();
}

void SlidingControl::OnEnable() {
    Selectable::OnEnable();
    ShowValue();
}

RectTransform* SlidingControl::GetTrack() const { return handleRect ? handleRect->GetParentRect() : nullptr; }

void SlidingControl::Stretch(RectTransform& part, float start, float end) const {
    // Reversed, 0.2 to 0.5 becomes 0.5 to 0.8. The pair holds copies, so assigning start doesn't
    // spoil the new end.
    if (IsReversed()) std::tie(start, end) = std::pair(1 - end, 1 - start);
    const bool isHorizontal = GetAxis() == Axis::Horizontal;
    part.SetAnchorMin(isHorizontal ? Vector2{start, 0} : Vector2{0, start});
    part.SetAnchorMax(isHorizontal ? Vector2{end, 1} : Vector2{1, end});
}

bool SlidingControl::FindPosition(const PointerEventData& data, float& position) const {
    const RectTransform* track = GetTrack();
    Vector2 local;
    if (!track || !RectTransformUtility::ScreenPointToLocalPointInRectangle(*track, data.position, data.GetPressEventCamera(), local))
        return false;
    const Rect rect = track->GetRect();
    const bool isHorizontal = GetAxis() == Axis::Horizontal;
    const float length = isHorizontal ? rect.width : rect.height;
    // A track without length would divide by 0; callers do nothing on false, as position isn't
    // set.
    if (length <= 0) return false;
    position = (isHorizontal ? local.x - rect.x : local.y - rect.y) / length;
    if (IsReversed()) position = 1 - position;
    return true;
}

void SlidingControl::OnPointerDown(PointerEventData& data) {
    Selectable::OnPointerDown(data);
    float position;
    if (!CanAct() || data.button != PointerEventData::InputButton::Left || !FindPosition(data, position)) return;
    const bool isOnHandle =
        handleRect && RectTransformUtility::RectangleContainsScreenPoint(*handleRect, data.position, data.GetPressEventCamera());
    if (!isOnHandle) PressBeside(position);
    // Measured after PressBeside, which may have moved the handle. Drags subtract it, so the
    // handle keeps its distance to the finger instead of jumping to it.
    grip = position - GetHandlePosition();
}

void SlidingControl::OnDrag(PointerEventData& data) {
    float position;
    if (CanAct() && data.button == PointerEventData::InputButton::Left && FindPosition(data, position)) MoveTo(position - grip);
}

} // namespace Engine::UI
