/*
 * Lets one finger either drag this surface or press what lies below it. A press goes through to
 * the object below at once; the first drag ends that press and starts the drag events, while a
 * release without a drag becomes a click below. ReleaseControl is the common way out, also on loss
 * of focus and on disabling, and clears the whole state of the finger.
 */
#include "ui/touch/PenetratableDragEventListener.h"

#include "engine/input/Input.h"
#include "engine/ui/events/EventSystem.h"
#include "ui/touch/PassEvents.h"

#include <algorithm>

namespace Client {

using EventSystems::EventSystem;
using EventSystems::EventTriggerType;

ENGINE_DESCRIBE(PenetratableDragEventListener) {}

// An existing listener is reused, but its raycaster is replaced; null makes FindBelow look for one
// among the parents.
PenetratableDragEventListener* PenetratableDragEventListener::Get(Component& component, UI::GraphicRaycaster* raycaster) {
    auto* listener = component.sceneObject->GetOrAddComponent<PenetratableDragEventListener>();
    listener->raycaster = raycaster;
    return listener;
}

// Returns the nearest object with a handler, from the first hit that has one.
SceneObject* PenetratableDragEventListener::FindBelow(PointerEventData& data, EventTriggerType event) {
    if (!raycaster) raycaster = GetComponentInParent<UI::GraphicRaycaster>();
    if (!raycaster) return nullptr;
    std::vector<EventSystems::RaycastResult> hits;
    raycaster->Raycast(data, hits);
    for (const auto& hit : Kestrom::HitsBelow(*sceneObject, hits)) {
        SceneObject* handler = EventSystem::HandlerOf(hit.sceneObject.Get(), event);
        if (handler && handler != sceneObject) return handler;
    }
    return nullptr;
}

void PenetratableDragEventListener::OnPointerDown(PointerEventData& data) {
    // Other fingers are ignored until this one is released.
    if (finger) return;
    isDrag = false;
    finger = data.pointerId;
    lastEvent = &data;
    // An object that takes clicks but no press is remembered as well, so that the release can
    // click it.
    pressed = FindBelow(data, EventTriggerType::PointerDown);
    if (pressed)
        EventSystem::Execute(pressed.Get(), EventTriggerType::PointerDown, data);
    else
        pressed = FindBelow(data, EventTriggerType::PointerClick);
}

void PenetratableDragEventListener::OnDrag(PointerEventData& data) {
    if (finger != data.pointerId) return;
    lastEvent = &data;
    if (!std::exchange(isDrag, true)) {
        // The press ends there, as every press does, but without a click.
        const WeakRef<SceneObject> former = std::exchange(pressed, nullptr);
        EventSystem::Execute(former.Get(), EventTriggerType::PointerExit, data);
        EventSystem::Execute(former.Get(), EventTriggerType::PointerUp, data);
        Raise(onBeginDrag, &data);
    }
    Raise(onDrag, &data);
}

void PenetratableDragEventListener::OnPointerUp(PointerEventData& data) {
    if (finger != data.pointerId) return;
    lastEvent = &data;
    const auto isLost = [&](const TouchPoint& touch) { return touch.fingerId == data.pointerId && touch.phase == TouchPhase::Canceled; };
    // A touch that the system has cancelled also arrives as a release, but must not click.
    ReleaseControl(std::ranges::any_of(Input::GetTouches(), isLost));
}

// The state is moved into locals before a handler runs, so if one disables this object, the nested
// call finds no finger and returns. With isForce the movement is set to zero and no click follows.
void PenetratableDragEventListener::ReleaseControl(bool isForce) {
    if (!std::exchange(finger, {})) return;
    const Ref<PointerEventData> data = std::exchange(lastEvent, nullptr);
    const WeakRef<SceneObject> former = std::exchange(pressed, nullptr);
    if (isForce) data->delta = {};
    if (std::exchange(isDrag, false)) return Raise(onEndDrag, data.Get());
    EventSystem::Execute(former.Get(), EventTriggerType::PointerUp, *data);
    if (!isForce) EventSystem::Execute(former.Get(), EventTriggerType::PointerClick, *data);
}

void PenetratableDragEventListener::OnDisable() {
    ReleaseControl(true);
    // Looked up again at the next press, unless Get sets one before.
    raycaster = nullptr;
}

void PenetratableDragEventListener::OnApplicationFocus(bool hasFocus) {
    if (!hasFocus) ReleaseControl(true);
}

} // namespace Client
