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
    Resume();
    finger = data.pointerId;
    Canvas* canvas = GetComponent<Canvas>();
    former.Keep({RectOf(*this).GetAnchoredPosition3D(), canvas != nullptr, canvas && canvas->GetOverrideSorting(),
                 canvas ? canvas->sortingOrder : 0});
    held = transform->GetPosition();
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
        transform->SetPosition(held = place);
}

void UIDrag::SetLayoutVertical() {
    if (!former || transform->GetPosition() == held) return;
    former->place = RectOf(*this).GetAnchoredPosition3D();
    transform->SetPosition(held);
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
