/*
 * Turns a frame's key presses and pointer changes into callbacks on scene objects. Process sends
 * the keys to the selected object first, then lets the PointerTrack of each pointer take its
 * changes between BeginFrame and EndFrame. Keys and changes of the selection are delivered through
 * Execute, which looks up the event in the handlers table and calls the matching components of one
 * object; ExecuteUp first climbs to the nearest object that handles it. The selection and the
 * tracks are static and have no lock, so all calls belong on one thread.
 */
#include "engine/ui/events/EventSystem.h"

#include "engine/input/Input.h"
#include "engine/scene/Callbacks.h"
#include "engine/scene/Transform.h"
#include "engine/ui/events/GraphicRaycaster.h"
#include "engine/ui/events/Leaving.h"
#include "engine/ui/events/PointerTrack.h"

#include <algorithm>

namespace Engine::EventSystems {

// Sending.

template <auto Method, class Data> static void Call(EventReceiver& receiver, BaseEventData& data) {
    (receiver.*Method)(static_cast<Data&>(data));
}
namespace {
struct Handler {
    Callback callback;
    void (*call)(EventReceiver&, BaseEventData&);
};
} // namespace
using Calls = EventReceiver::Calls;
// Rows stand in the order of EventTriggerType, as HandlerFor uses its value as the index. The data
// type in a row is what Call casts to without a check: Execute with Move needs an AxisEventData,
// and a plain BaseEventData there would be undefined behaviour.
static constexpr Handler handlers[] = {{Calls::PointerEnter, &Call<&EventReceiver::OnPointerEnter, PointerEventData>},
                                       {Calls::PointerExit, &Call<&EventReceiver::OnPointerExit, PointerEventData>},
                                       {Calls::PointerDown, &Call<&EventReceiver::OnPointerDown, PointerEventData>},
                                       {Calls::PointerUp, &Call<&EventReceiver::OnPointerUp, PointerEventData>},
                                       {Calls::PointerClick, &Call<&EventReceiver::OnPointerClick, PointerEventData>},
                                       {Calls::InitializePotentialDrag, &Call<&EventReceiver::OnInitializePotentialDrag, PointerEventData>},
                                       {Calls::BeginDrag, &Call<&EventReceiver::OnBeginDrag, PointerEventData>},
                                       {Calls::Drag, &Call<&EventReceiver::OnDrag, PointerEventData>},
                                       {Calls::EndDrag, &Call<&EventReceiver::OnEndDrag, PointerEventData>},
                                       {Calls::Drop, &Call<&EventReceiver::OnDrop, PointerEventData>},
                                       {Calls::Scroll, &Call<&EventReceiver::OnScroll, PointerEventData>},
                                       {Calls::UpdateSelected, &Call<&EventReceiver::OnUpdateSelected, BaseEventData>},
                                       {Calls::Select, &Call<&EventReceiver::OnSelect, BaseEventData>},
                                       {Calls::Deselect, &Call<&EventReceiver::OnDeselect, BaseEventData>},
                                       {Calls::Submit, &Call<&EventReceiver::OnSubmit, BaseEventData>},
                                       {Calls::Cancel, &Call<&EventReceiver::OnCancel, BaseEventData>},
                                       {Calls::Move, &Call<&EventReceiver::OnMove, AxisEventData>}};

static const Handler& HandlerFor(EventTriggerType event) { return handlers[static_cast<int>(event)]; }

// Whatever was told that a drag begins is told of it to the end, also when it is hidden meanwhile, as a list's cell that scrolls out of
// view.
static bool Handles(const Component& component, EventTriggerType event) {
    // A component that is switched off gets nothing, not even the rest of a drag; the exception
    // below is for hidden objects only.
    if (!component.HasCallback(HandlerFor(event).callback) || !component.IsSwitchedOn()) return false;
    const bool isDrag = event == EventTriggerType::Drag || event == EventTriggerType::EndDrag;
    return component.sceneObject->IsActiveInHierarchy() || (isDrag && component.IsCreated());
}

static bool Handles(const SceneObject& object, EventTriggerType event) {
    return std::ranges::any_of(object.Components(), [&](const Ref<Component>& component) { //
        return component && Handles(*component, event);
    });
}

bool EventSystem::Execute(SceneObject* object, EventTriggerType event, BaseEventData& data) {
    if (!ObjectHeader::IsAlive(object) || !Handles(*object, event)) return false;
    const std::vector<Ref<Component>> components(object->Components().begin(), object->Components().end()); // handlers may change the list
    for (const Ref<Component>& one : components) {
        // Asked again for each, since a handler called before may have switched this one off or
        // hidden the object.
        if (!one || !Handles(*one, event)) continue;
        Component& component = *one; // which the handler may destroy
        try {
            HandlerFor(event).call(*Cast<EventReceiver>(&component), data);
        } catch (const std::exception&) {
            CallbackErrors::Report(component, HandlerFor(event).callback.name);
        }
    }
    // Also when handlers threw: the result says that the event had a taker, not that it went well.
    return true;
}

SceneObject* EventSystem::HandlerOf(SceneObject* object, EventTriggerType event) {
    if (object && Leaving::Includes(*object)) return nullptr;
    // Starts with the object itself; the first match ends the climb, so an outer handler of the
    // same event isn't found.
    for (const Transform* ancestor = object ? object->transform : nullptr; ancestor; ancestor = ancestor->GetParent())
        if (Handles(*ancestor->sceneObject, event)) return ancestor->sceneObject;
    return nullptr;
}

SceneObject* EventSystem::ExecuteUp(SceneObject* object, EventTriggerType event, BaseEventData& data) {
    SceneObject* handler = HandlerOf(object, event);
    Execute(handler, event, data);
    return handler;
}

// Selection.

static WeakRef<SceneObject> selected;

SceneObject* EventSystem::GetSelected() { return selected.Get(); }

void EventSystem::SetSelected(SceneObject* object) {
    static bool isChanging = false;
    // Without the flag, two objects that select each other in their handlers would recurse without
    // end.
    if (isChanging || selected == object) return;
    isChanging = true;
    const Ref<BaseEventData> data = New<BaseEventData>();
    // Changed before the handlers run, so GetSelected already returns the new object inside
    // OnDeselect.
    const WeakRef<SceneObject> former = std::exchange(selected, object);
    Execute(former.Get(), EventTriggerType::Deselect, *data);
    Execute(object, EventTriggerType::Select, *data);
    isChanging = false;
}

static MoveDirection DirectionOf(KeyCode key) {
    switch (key) {
    case KeyCode::LeftArrow: return MoveDirection::Left;
    case KeyCode::UpArrow: return MoveDirection::Up;
    case KeyCode::RightArrow: return MoveDirection::Right;
    case KeyCode::DownArrow: return MoveDirection::Down;
    default: return MoveDirection::None;
    }
}

static void SendKeys() {
    if (!selected || Leaving::Includes(*selected)) return;
    static const Ref<BaseEventData> data = New<BaseEventData>();
    data->Reset();
    EventSystem::Execute(selected.Get(), EventTriggerType::UpdateSelected, *data);
    if (data->IsUsed()) return;
    // The selection is read anew for each press: if Submit on Return selects another object, a
    // Down later in the same frame goes there. Held arrows repeat their Move, while Return and
    // Escape count only when first pressed.
    for (const KeyPress& press : Input::KeyPresses()) {
        const MoveDirection direction = DirectionOf(press.key);
        data->Reset();
        if (direction != MoveDirection::None) {
            const Ref<AxisEventData> move = New<AxisEventData>();
            move->moveDir = direction;
            EventSystem::Execute(selected.Get(), EventTriggerType::Move, *move);
        } else if (press.key == KeyCode::Return && !press.isRepeat)
            EventSystem::Execute(selected.Get(), EventTriggerType::Submit, *data);
        else if (press.key == KeyCode::Escape && !press.isRepeat)
            EventSystem::Execute(selected.Get(), EventTriggerType::Cancel, *data);
    }
}

// Pointers.

static std::vector<std::unique_ptr<PointerTrack>> tracks; // one for each pointer that there ever was

static PointerTrack& TrackOf(int pointer) {
    for (const auto& track : tracks)
        if (track->data->pointerId == pointer) return *track;
    // The tracks are held by pointer, so a reference returned here stays valid when the vector
    // grows.
    return *tracks.emplace_back(std::make_unique<PointerTrack>(pointer));
}

void EventSystem::Process() {
    // Keys go first, to what was selected before this frame's pointer changes.
    SendKeys();
    for (const auto& track : tracks) track->BeginFrame();
    // A pointer seen for the first time gets its track here, so in this frame it has an EndFrame
    // but no BeginFrame.
    for (const PointerChange& change : Input::PointerChanges()) TrackOf(change.pointer).Take(change);
    for (const auto& track : tracks) track->EndFrame();
}

void EventSystem::RaycastAll(PointerEventData& data, std::vector<RaycastResult>& list) {
    list.clear();
    for (BaseRaycaster* raycaster : BaseRaycaster::All()) raycaster->Raycast(data, list);
    // The arguments are swapped to put the last drawn first. Stable, so equal hits keep the order
    // in which the raycasters added them.
    std::ranges::stable_sort(list, [](const RaycastResult& a, const RaycastResult& b) { return b.IsDrawnBefore(a); });
}

bool EventSystem::IsPointerOverObject(int pointer) {
    // False for a pointer without a track. A hit counts even if its object has been destroyed
    // since, as IsHit looks at the address alone.
    return std::ranges::any_of(
        tracks, [&](const auto& track) { return track->data->pointerId == pointer && track->data->pointerCurrentRaycast.IsHit(); });
}

} // namespace Engine::EventSystems
