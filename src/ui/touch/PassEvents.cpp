/*
 * Sends events on to objects under a surface by casting the ray again and walking the hits below
 * it. The components share the walk in PassEvent::Pass and differ in the event and in the function
 * that decides whether to go on. The list heard is common to all surfaces, so nested passes of one
 * event know who has had it. Drags look for their target once, at the start, and then send to it
 * directly. UIMouseClick stands apart and only reports presses to the scripts.
 */
#include "ui/touch/PassEvents.h"

#include "core/host/scripts/EventDispatcher.h"
#include "engine/input/Input.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/events/Leaving.h"

#include <algorithm>

namespace Kestrom {

using EventSystems::EventSystem;

ENGINE_DESCRIBE(PassEvent) {}
ENGINE_DESCRIBE(PassPointerClickEvent) {}
ENGINE_DESCRIBE(PassPointerDownEvent) {}
ENGINE_DESCRIBE(PassPointerUpEvent) {}

std::span<const EventSystems::RaycastResult> HitsBelow(const SceneObject& surface, std::span<const EventSystems::RaycastResult> hits) {
    // Searches from the back: with the hits A, surface, B, C, where C is leaving, first ends at 2
    // and only B is returned. If no hit belongs to the surface, first ends at 0. The result is a
    // view of the caller's hits and must not outlive them.
    size_t first = hits.size();
    while (first > 0 && !(hits[first - 1].sceneObject && hits[first - 1].sceneObject->transform->IsChildOf(*surface.transform))) --first;
    const auto below = hits.subspan(first);
    const auto isLeaving = [](const auto& hit) { return hit.sceneObject && EventSystems::Leaving::Includes(*hit.sceneObject); };
    return {below.begin(), std::ranges::find_if(below, isLeaving)};
}

namespace {

// Who got an event while it is passed on: those below several surfaces would get it from each of them.
struct Heard {
    const PointerEventData* data;
    EventTriggerType event;
    Ref<SceneObject> object;

    bool operator==(const Heard&) const = default;
};
std::vector<Heard> heard;

// Ends a pass, also if a handler has raised an error or destroyed the surface.
struct Passing {
    bool& flag;
    const PointerEventData* ended; // null if a surface above goes on with it

    ~Passing() {
        flag = false;
        std::erase_if(heard, [this](const Heard& one) { return one.data == ended; });
    }
};

} // namespace

template <class F> void PassEvent::Pass(EventTriggerType event, PointerEventData& data, F goesOn) {
    // A call that comes back to this surface during its own pass does nothing, and goesOn is not
    // asked.
    if (std::exchange(passing, true)) return;
    // No entry for this data means that no surface above is passing it on, so this pass clears the
    // entries at its end.
    const bool isTopmost = std::ranges::find(heard, &data, &Heard::data) == heard.end();
    const Passing now{passing, isTopmost ? &data : nullptr};
    std::vector<EventSystems::RaycastResult> hits;
    EventSystem::RaycastAll(data, hits);
    for (const auto& hit : HitsBelow(*sceneObject, hits)) {
        const Ref<SceneObject> object = hit.sceneObject.Get();
        if (!object) continue;
        const bool hasHandler = EventSystem::HandlerOf(object.Get(), event) == object;
        const Heard one{&data, event, object};
        // An object that has had the event from another surface is not called again, but still
        // counts as one with a handler.
        if (hasHandler && !std::ranges::count(heard, one)) {
            // Noted before the call, since the object may be a surface that starts its own pass
            // and must see the entry.
            heard.push_back(one);
            EventSystem::Execute(object.Get(), event, data);
        }
        if (!goesOn(object.Get(), hasHandler)) break;
    }
}

bool PassEvent::Pass(EventTriggerType event, PointerEventData& data) {
    bool hasHandler = false;
    Pass(event, data, [&](SceneObject*, bool isHandled) {
        hasHandler = isHandled;
        return false;
    });
    return hasHandler;
}

// Passes `Submit` only if nothing has handled the click: controls do the same on both, and would do it twice.
void PassPointerClickEvent::OnPointerClick(PointerEventData& data) {
    if (!Pass(EventTriggerType::PointerClick, data)) Pass(EventTriggerType::Submit, data);
}

} // namespace Kestrom

namespace Client {

ENGINE_DESCRIBE(PassDragEvent) {}
ENGINE_DESCRIBE(PenetratEvent) {}
ENGINE_DESCRIBE(UIClickPass) { type.Field("passType", &UIClickPass::passType).Field("passLayer", &UIClickPass::passLayer); }
ENGINE_DESCRIBE(PointerCallback) { type.Field("callback", &PointerCallback::callback); }
ENGINE_DESCRIBE(UIPointerDown) {}
ENGINE_DESCRIBE(UIPointerUp) {}
ENGINE_DESCRIBE(UIMouseClick) { type.Field("effects", &UIMouseClick::effects).Field("effectInstance", &UIMouseClick::effectInstance); }

void PassDragEvent::OnBeginDrag(PointerEventData& data) {
    WeakRef<SceneObject> first;
    // The topmost object below is taken whether or not it handles the start; with nothing below,
    // an empty entry is stored.
    Pass(EventTriggerType::BeginDrag, data, [&](SceneObject* object, bool) {
        first = object;
        return false;
    });
    dragged[data.pointerId] = first;
}

void PassDragEvent::OnDrag(PointerEventData& data) {
    EventSystems::EventSystem::Execute(dragged[data.pointerId].Get(), EventTriggerType::Drag, data);
}

void PassDragEvent::OnEndDrag(PointerEventData& data) {
    const WeakRef<SceneObject> former = std::exchange(dragged[data.pointerId], nullptr);
    EventSystems::EventSystem::Execute(former.Get(), EventTriggerType::EndDrag, data);
}

void UIClickPass::PassLayers(EventTriggerType event, PointerEventData& data) {
    // With passLayer 2 and hits without, with and with a handler, OnlyClick counts 2, 1, 0 and
    // stops after the third; AllBlock stops after the second. Zero or less is taken as one.
    Pass(event, data, [this, left = std::max(passLayer, 1)](SceneObject*, bool isHandled) mutable {
        if (isHandled || passType == PassType::AllBlock) --left;
        return left > 0;
    });
}

void UIMouseClick::OnFrame() {
    const auto touches = Input::GetTouches();
    // Only the first touch counts, and only in the frame in which it begins.
    if (!touches.empty() && touches[0].phase == TouchPhase::Began) AskForEffects(touches[0].fingerId);
}

void UIMouseClick::UpdateMouse() {
    if (Input::GetMouseButtonDown(0)) AskForEffects(0);
}

void UIMouseClick::AskForEffects(int pointer) {
    const EventDispatcher* dispatcher = EventDispatcher::Instance();
    if (!dispatcher || !EventSystems::EventSystem::IsPointerOverObject(pointer)) return;
    std::vector<SceneObject*> objects;
    for (const Ref<SceneObject>& effect : effects) objects.push_back(effect.Get());
    dispatcher->OnUIMouseClickEffect(effectInstance.Get(), objects, GetComponent<Canvas>(), transform);
}

} // namespace Client
