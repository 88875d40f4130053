/*
 * Moves an object with one finger and raises it over the rest by a canvas with its own sorting
 * order. `OnBeginDrag` records the place and sorting in `former`, moves go through `Hold`, and
 * `Resume` puts the record back when the drag ends or the object is disabled. While `former` is
 * set, a layout changes the recorded place and not the shown one.
 */
#include "ui/touch/UIDrag.h"

#include "engine/platform/Debug.h"
#include "engine/ui/canvas/RectTransformUtility.h"

namespace Client {

ENGINE_DESCRIBE(UIDrag) {
    type.Field("isCanDrag", &UIDrag::isCanDrag).Field("isCanDrop", &UIDrag::isCanDrop).Requires<RectTransform>();
    CopyNotes(&UIDrag::former);
}
void UIDrag::Rest::Describe(TypeBuilder<Rest>& type) {
    type.Field("place", &Rest::place)
        .Field("hasCanvas", &Rest::hasCanvas)
        .Field("overrideSorting", &Rest::overrideSorting)
        .Field("sortingOrder", &Rest::sortingOrder);
}

static constexpr int draggedOrder = 999999; // over all else

static RectTransform& RectOf(const Component& component) { return static_cast<RectTransform&>(*component.transform); }

void UIDrag::OnBeginDrag(EventSystems::PointerEventData& data) {
    if (!isCanDrag || IsHeldByOther(data)) return;
    // A drag that is still on record is undone first, or its raised state would be recorded as the
    // state of rest.
    Resume();
    finger = data.pointerId;
    Canvas* canvas = GetComponent<Canvas>();
    // Recorded before the canvas is added or changed, as `Resume` destroys the canvas only if
    // there was none here.
    former.Keep({RectOf(*this).GetAnchoredPosition3D(), canvas != nullptr, canvas && canvas->GetOverrideSorting(),
                 canvas ? canvas->sortingOrder : 0});
    Hold(transform->GetPosition());
    if (!canvas) canvas = sceneObject->AddComponent<Canvas>();
    canvas->SetOverrideSorting(true);
    canvas->sortingOrder = draggedOrder;
    Raise(beginDragCallback);
    Debug::Log("OnBeginDrag");
}

void UIDrag::OnDrag(EventSystems::PointerEventData& data) {
    Vector3 place;
    if (isCanDrag && former && finger == data.pointerId &&
        RectTransformUtility::ScreenPointToWorldPointInRectangle(RectOf(*this), data.position, data.GetPressEventCamera(), place))
        Hold(place);
}

void UIDrag::Hold(const Vector3& place) {
    transform->SetPosition(held = place);
    // Read back after the move, so that `SetLayoutVertical` can tell a place given by a layout
    // from the one set here.
    heldFromAnchors = RectOf(*this).GetAnchoredPosition();
}

void UIDrag::SetLayoutVertical() {
    const Vector2 given = RectOf(*this).GetAnchoredPosition();
    if (!former || given == heldFromAnchors) return;
    former->place = {given.x, given.y, former->place.z};
    // Brings the object back under the finger and renews the place that the next layout pass is
    // compared with.
    Hold(held);
}

void UIDrag::OnEndDrag(EventSystems::PointerEventData& data) {
    if (finger != data.pointerId) return;
    finger.reset();
    Resume(); // also if the drop has ended its being draggable
    if (!isCanDrag) return;
    Raise(endDragCallback);
    Debug::Log("OnEndDrag");
}

void UIDrag::Resume() {
    // The record is emptied first, so a second call changes nothing.
    const auto before = std::exchange(former, {});
    if (!before) return;
    RectOf(*this).SetAnchoredPosition3D(before->place);
    Canvas* canvas = GetComponent<Canvas>();
    if (!canvas) return;
    canvas->SetOverrideSorting(before->overrideSorting);
    canvas->sortingOrder = before->sortingOrder;
    if (!before->hasCanvas) Destroy(canvas);
}

void UIDrag::OnDrop(EventSystems::PointerEventData& data) {
    SceneObject* object = data.pointerDrag.Get();
    const UIDrag* dragged = object ? object->GetComponent<UIDrag>() : nullptr;
    if (!isCanDrop || !dragged || dragged->IsHeldByOther(data)) return;
    Raise(dropCallback, dragged->dragData.Get(), object);
    Debug::Log("OnDrop");
}

} // namespace Client
