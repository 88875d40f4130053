/*
 * Turns the raw changes of one pointer into enter, exit, press, drag, drop, click and scroll
 * events. A frame runs as BeginFrame, then Take for each change, then EndFrame. Take first finds
 * what is under the pointer, so the handlers for presses and releases start from a fresh
 * `pointerEnter`. The state of a press lives in `data`, which also goes to the handlers, and in a
 * few flags beside it; EndPress clears both.
 */
#include "engine/ui/events/PointerTrack.h"

#include "engine/graphics/scene/Camera.h"
#include "engine/input/Input.h"
#include "engine/scene/Transform.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/events/GraphicRaycaster.h"
#include "engine/ui/events/Leaving.h"

#include <algorithm>

namespace Engine::EventSystems {

using enum EventTriggerType;

PointerTrack::PointerTrack(int pointer) : data(New<PointerEventData>()) {
    data->pointerId = data->fingerId = pointer;
    if (pointer == PointerChange::RightButton) data->button = PointerEventData::InputButton::Right;
    if (pointer == PointerChange::MiddleButton) data->button = PointerEventData::InputButton::Middle;
}

void PointerTrack::BeginFrame() {
    data->delta = data->scrollDelta = {};
    isLookedUp = false;
}

void PointerTrack::Take(const PointerChange& change) {
    // The deltas of a frame add up: moves by (3, 0) and (2, 1) give (5, 1). The first change after
    // an absence adds none, or a new touch would seem to jump from where the last one ended.
    if (isThere) data->delta += change.position - data->position;
    data->position = change.position;
    isThere = true;
    Look();
    data->Reset();
    switch (change.kind) {
    case PointerChange::Press: Press(); break;
    case PointerChange::Move: Move(); break;
    case PointerChange::Release: Release(); break;
    case PointerChange::Cancel: Cancel(); break;
    case PointerChange::Wheel:
        data->scrollDelta = change.scroll;
        EventSystem::ExecuteUp(data->pointerEnter.Get(), Scroll, *data);
        break;
    }
}

void PointerTrack::EndFrame() {
    if (isThere && !isLookedUp) Look();
    TellDrag();
}

// Hovering.

void PointerTrack::Look() {
    static std::vector<RaycastResult> hits;
    EventSystem::RaycastAll(*data, hits);
    data->pointerCurrentRaycast = hits.empty() ? RaycastResult() : hits.front();
    isLookedUp = true;
    Enter(data->pointerCurrentRaycast.sceneObject.Get());
}

void PointerTrack::Enter(SceneObject* object) {
    // A destroyed object reads as null and so equals a null `object`. The second test still lets
    // that through while `entered` holds something, so that the ancestors that live on get their
    // exit.
    if (data->pointerEnter == object && (object || entered.empty())) return;
    data->pointerEnter = object;
    if (data->button != PointerEventData::InputButton::Left) return; // the mouse hovers as pointer 0
    const auto isIn = [](const auto& list, const WeakRef<SceneObject>& one) { return std::ranges::find(list, one) != list.end(); };
    // Below a leaving object, only what was entered before stays entered: nothing new lights up,
    // and nothing already lit goes dark.
    const bool isLeaving = object && Leaving::Includes(*object);
    std::vector<WeakRef<SceneObject>> now;
    for (const Transform* ancestor = object ? object->transform : nullptr; ancestor; ancestor = ancestor->GetParent())
        if (!isLeaving || isIn(entered, ancestor->sceneObject)) now.push_back(ancestor->sceneObject);
    // Only the difference between both lists is told. Going from child B of A to child C of A, B
    // gets an exit and C an enter, while A hears nothing.
    const auto before = std::exchange(entered, now); // handlers may come back to this
    for (const auto& one : before)
        if (one && !isIn(now, one)) EventSystem::Execute(one.Get(), PointerExit, *data);
    for (const auto& one : now)
        if (one && !isIn(before, one)) EventSystem::Execute(one.Get(), PointerEnter, *data);
}

// Pressing.

void PointerTrack::Press() {
    SceneObject* object = data->pointerEnter.Get();
    SceneObject* down = EventSystem::HandlerOf(object, PointerDown);
    data->pressPosition = data->position;
    data->pointerPressRaycast = data->pointerCurrentRaycast;
    data->clickTarget = EventSystem::HandlerOf(object, PointerClick);
    if (!data->clickTarget) UI::GraphicRaycaster::WarnOfMissingOne(*data);
    // Without a handler for the press itself, the one for the click stands in, so that it still
    // gets the PointerUp.
    data->pointerPress = down ? down : data->clickTarget.Get();
    data->pointerDrag = EventSystem::HandlerOf(object, Drag);
    isPressed = true, isClickLost = data->dragging = isDragUntold = false;
    if (object && Leaving::Includes(*object)) return; // keys still go where they went

    SceneObject* selected = EventSystem::GetSelected();
    // A press anywhere else takes the selection away. It stays only if the nearest handler of
    // Select, from the pressed object upwards, is the selected object itself.
    if (selected && EventSystem::HandlerOf(object, Select) != selected) EventSystem::SetSelected(nullptr);
    EventSystem::Execute(down, PointerDown, *data);
    EventSystem::Execute(data->pointerDrag.Get(), InitializePotentialDrag, *data);
}

void PointerTrack::Move() {
    if (!isPressed || !data->pointerDrag) return;
    if (!data->dragging) {
        // The distance counts from where the press began, not from the last move, so a trembling
        // finger stays a click, but slow steps in one direction add up to a drag.
        if (Maths::Distance(data->position, data->pressPosition) <= Input::DragThreshold()) return;
        if (Leaving::Includes(*data->pointerDrag)) return;
        // When something else takes the drag, such as a list around a button, the pressed object
        // is let go at once and gets no click. If one object takes both, it can still be clicked
        // after a drag.
        if (data->pointerDrag != data->pointerPress) {
            EventSystem::Execute(data->pointerPress.Get(), PointerUp, *data);
            data->pointerPress = nullptr;
            isClickLost = true;
        }
        data->dragging = true;
        EventSystem::Execute(data->pointerDrag.Get(), BeginDrag, *data);
    }
    isDragUntold = true;
}

void PointerTrack::TellDrag() {
    if (std::exchange(isDragUntold, false)) EventSystem::Execute(data->pointerDrag.Get(), Drag, *data);
}

void PointerTrack::Release() {
    // The last moves of this frame must reach the dragged object before it hears of the end.
    TellDrag();
    SceneObject* object = data->pointerEnter.Get();
    SceneObject* target = data->clickTarget.Get();
    // A click needs the same click handler at press and release; the objects hit may differ, as
    // two children of one button do. This is settled before PointerUp, whose handlers may change
    // the scene.
    const bool isClick = !isClickLost && target && EventSystem::HandlerOf(object, PointerClick) == target;
    EventSystem::Execute(data->pointerPress.Get(), PointerUp, *data);
    if (isClick)
        EventSystem::Execute(target, PointerClick, *data);
    else if (data->dragging)
        EventSystem::ExecuteUp(data->pointerEnter.Get(), Drop, *data); // unless it has gone since
    EndPress();
}

void PointerTrack::Cancel() {
    // The untold drag is dropped, and neither Click nor Drop follows. PointerUp and, for a begun
    // drag, EndDrag still come, so that handlers can tidy up.
    isDragUntold = false;
    EventSystem::Execute(data->pointerPress.Get(), PointerUp, *data);
    data->delta = {};
    EndPress();
}

void PointerTrack::EndPress() {
    // EndDrag has to come before the targets are cleared, as it is sent to one of them.
    if (data->dragging) EventSystem::Execute(data->pointerDrag.Get(), EndDrag, *data);
    data->pointerPress = data->clickTarget = data->pointerDrag = nullptr;
    isPressed = isThere = data->dragging = false;
    Enter(nullptr); // a finger is gone; a mouse comes back with its next move
}

} // namespace Engine::EventSystems
