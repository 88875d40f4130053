#include "ui/lists/LoopScrollView.h"

#include "engine/platform/Debug.h"
#include "engine/scene/Accepts.h"
#include "engine/scene/AfterCopy.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/NeedComponent.h"
#include "engine/ui/layout/LayoutGroup.h"
#include "engine/ui/layout/LayoutRebuilder.h"
#include "ui/motion/ControlTweens.h"

#include <algorithm>

namespace Client {

ENGINE_DESCRIBE(LoopScrollView) {
    type.Field("isVertical", &LoopScrollView::isVertical)
        .Field("isPage", &LoopScrollView::isPage)
        .Field("snapTweenTime", &LoopScrollView::snapTweenTime)
        .Field("startSnapSpeed", &LoopScrollView::startSnapSpeed)
        .Field("childItemPrefab", &LoopScrollView::childItemPrefab)
        .Field("loopRoot", &LoopScrollView::loopRoot)
        .Requires<UI::ScrollRect>();
    CopyNotes(&LoopScrollView::goLinkedList, &LoopScrollView::firstIndex);
}

// Makes a rectangle in the upper left corner of its parent.
static RectTransform& MakeStrip(const std::string& name, RectTransform& parent) {
    auto& strip = *SceneObject::Make(name, &parent)->AddComponent<RectTransform>();
    strip.SetAnchorMin({0, 1});
    strip.SetAnchorMax({0, 1});
    strip.SetPivot({0, 1});
    strip.SetAnchoredPosition({});
    return strip;
}

void LoopScrollView::OnCreate() {
    scrollRect = &NeedComponent<UI::ScrollRect>(*this);
    scrollRect->movementType = UI::ScrollRect::MovementType::Unrestricted;
    scrollRect->vertical = isVertical;
    scrollRect->horizontal = !isVertical;
    if (!scrollRect->GetContent()) scrollRect->SetContent(&MakeStrip("content", scrollRect->GetView()));
    scrollRect->GetContent()->SetPivot({0, 1});
    if (!loopRoot) loopRoot = MakeStrip("loopRoot(auto)", *scrollRect->GetContent()).sceneObject;
    root = &NeedComponent<RectTransform>(loopRoot, "loopRoot");
    if (!loopRoot->GetComponent<UI::HorizontalOrVerticalLayoutGroup>())
        loopRoot->AddComponent(isVertical ? UI::VerticalLayoutGroup::StaticType() : UI::HorizontalLayoutGroup::StaticType());
    auto& group = NeedComponent<UI::HorizontalOrVerticalLayoutGroup>(loopRoot, "loopRoot");
    group.SetChildControlWidth(false);
    group.SetChildControlHeight(false);
    group.SetChildForceExpandWidth(false);
    group.SetChildForceExpandHeight(false);
    UI::LayoutRebuilder::Settle(scrollRect->GetView()); // the window is new
    FillRoom();
    if (const auto ask = std::exchange(asked, {})) ask();
}

// Makes as many items as the view needs, and some to spare.
void LoopScrollView::FillRoom() {
    room = GetRoom();
    const auto& group = NeedComponent<UI::HorizontalOrVerticalLayoutGroup>(loopRoot, "loopRoot");
    const float size = NeedComponent<RectTransform>(childItemPrefab, "childItemPrefab").GetRect().GetSize().*Axis();
    pitch = size + group.GetSpacing();
    if (size < 1 || pitch < 1) return Debug::LogError("[LoopScrollView]the items have no size", childItemPrefab.Get());
    constexpr int spare = 4;
    const auto before = std::ssize(goLinkedList);
    const float step = std::min(size, pitch); // items may overlap
    childCount = std::max(static_cast<int>(before), static_cast<int>(std::ceil(room / step)) + spare);
    for (auto i = before; i < childCount; ++i) {
        const Ref<SceneObject> item = Instantiate(childItemPrefab, root.Get());
        item->SetName(childItemPrefab->GetName() + std::to_string(i));
        item->SetActive(true);
        goLinkedList.push_back(item);
    }
    const float length = pitch * static_cast<float>(childCount) - group.GetSpacing() + static_cast<float>(group.GetPadding().GetVertical());
    moveDistance = length - room;
    for (RectTransform* strip : {root.Get(), scrollRect->GetContent()}) {
        Vector2 whole = strip->GetRect().GetSize();
        whole.*Axis() = length;
        strip->SetSize(whole);
    }
    FlushFrom(before);
}

// Lets the script fill the items from that place of the strip on.
void LoopScrollView::FlushFrom(ptrdiff_t place) {
    int index = firstIndex + static_cast<int>(place);
    for (const Ref<SceneObject>& item : std::vector(goLinkedList.begin() + place, goLinkedList.end()))
        Raise(flushAction, item.Get(), index++);
}

void LoopScrollView::OnDisable() {
    if (std::exchange(isDragged, false)) isSnapDue = true; // a hidden strip is not notified that the finger has left it
}

void LoopScrollView::OnBeginDrag(EventSystems::PointerEventData&) {
    isSnapDue = false;
    isDragged = true;
    if (isSnapping) EndMovement();
}

void LoopScrollView::OnEndDrag(EventSystems::PointerEventData&) {
    isSnapDue = true;
    isDragged = false;
}

void LoopScrollView::OnFrame() {
    if (goLinkedList.empty()) return;
    FollowView();
    if (!isSnapDue || isDragged || scrollRect->IsDragged() || movement) return;
    if (std::abs(scrollRect->velocity.*Axis()) >= startSnapSpeed) return;
    isSnapDue = false;
    SnapFrom(scrollRect->GetWaySince(startSnapSpeed, Axis()));
}

void LoopScrollView::OnLateFrame() {
    if (room == GetRoom()) return;
    FillRoom();
    isSnapDue = true; // at the view's new edge
}

// Keeps the view near the middle of the strip.
void LoopScrollView::FollowView() {
    const Vector2 place = Ref<RectTransform>(scrollRect->GetContent())->GetAnchoredPosition() + root->GetAnchoredPosition();
    const float before = isVertical ? place.y : -place.x, over = before - (moveDistance - before);
    if (std::abs(over) <= 2 * pitch || !Accepts(*transform, over * over)) return;
    const double steps = std::trunc(over / pitch / 2), most = static_cast<double>(goLinkedList.size());
    const double skipped = steps - std::clamp(steps, -most, most); // after a wide jump each item changes ends only once
    constexpr double highest = 1e9;
    firstIndex = Maths::ToInt(std::clamp(firstIndex + skipped, -highest, highest));
    ShiftStrip(static_cast<float>(skipped * pitch));
    for (double left = std::abs(steps - skipped); left > 0 && !goLinkedList.empty(); --left) // scripts may take them away
        over > 0 ? PutFirstBehind() : PutLastBefore();
}

void LoopScrollView::PutFirstBehind() {
    std::ranges::rotate(goLinkedList, goLinkedList.begin() + 1);
    const Ref<SceneObject> item = goLinkedList.back();
    item->transform->SetAsLastSibling();
    ++firstIndex;
    ShiftStrip(pitch);
    Raise(flushAction, item.Get(), firstIndex + childCount - 1);
}

void LoopScrollView::PutLastBefore() {
    std::ranges::rotate(goLinkedList, goLinkedList.end() - 1);
    const Ref<SceneObject> item = goLinkedList.front();
    item->transform->SetAsFirstSibling();
    --firstIndex;
    ShiftStrip(-pitch);
    Raise(flushAction, item.Get(), firstIndex);
}

// Makes up for an item that has changed ends, so that the others stay where they are.
void LoopScrollView::ShiftStrip(float way) {
    root->SetAnchoredPosition(root->GetAnchoredPosition() + (isVertical ? Vector2{0, -way} : Vector2{way, 0}));
}

// Movement.

void LoopScrollView::Move(float stepCount, float duration, const Sys::Action<>& callback) {
    if (!scrollRect) { // not shown yet
        asked = [=, this, former = std::move(asked)] {
            if (former) former();
            Move(stepCount, 0, callback);
        };
        return;
    }
    const float start = movement ? target : GetPlace(); // so that two quick calls go two items
    EndMovement();
    moved = callback;
    MoveTo(start + GetSingleChildNormalizePos() * stepCount, duration);
}

void LoopScrollView::Snap() { SnapFrom(0); }

// Snaps to the nearest item. `way` is how far the content has glided since it slowed down enough to snap.
void LoopScrollView::SnapFrom(float way) {
    if (!isPage || !scrollRect) return;
    EndMovement();
    isSnapping = true;
    const float step = GetSingleChildNormalizePos(), place = GetPlace() + way / moveDistance;
    MoveTo(step * Maths::Round(place / step), snapTweenTime);
}

void LoopScrollView::MoveTo(float place, float seconds) {
    const auto tween = isVertical ? &ScrollRectExtensions::DoVerticalPosition : &ScrollRectExtensions::DoHorizontalPosition;
    if (!Accepts(*transform, place * place)) place = GetPlace();
    if (movement) movement->Kill(); // a listener of the last movement may have begun another one, but this one was asked for first
    target = place;
    movement = tween(*scrollRect, GetPlace(), place, seconds, Bind<&LoopScrollView::EndMovement>(*this));
}

void LoopScrollView::EndMovement() {
    isSnapping = false;
    if (const auto ended = std::exchange(movement, nullptr)) ended->Kill();
    Raise(std::exchange(moved, {}));
}

} // namespace Client
