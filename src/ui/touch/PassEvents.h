#pragma once

#include "engine/object/EngineEvent.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/ui/events/EventReceiver.h"

#include <map>
#include <span>

// Components that pass events on to what lies below, as the toolkit itself sends them only to the topmost object.

namespace Kestrom {

using EventSystems::EventTriggerType;
using EventSystems::PointerEventData;

// The hits under a finger that lie below a surface: behind the last one on it or on what belongs to it, and before what is `Leaving`.
std::span<const EventSystems::RaycastResult> HitsBelow(const SceneObject& surface, std::span<const EventSystems::RaycastResult> hits);

class PassEvent : public ScriptBehaviour, public EventSystems::EventReceiver {
    ENGINE_TYPE(PassEvent, ScriptBehaviour)

protected:
    // Sends the event to the objects below, the topmost first, until `goesOn` returns false. That gets each object, or null if it is gone
    // by then, and whether it had a handler. If several surfaces lie above each other, each object still gets the event once.
    template <class F> void Pass(EventTriggerType event, PointerEventData& data, F goesOn);
    bool Pass(EventTriggerType event, PointerEventData& data); // to the first one only; returns whether that had a handler

private:
    bool passing = false; // it may come back
};

class PassPointerClickEvent : public PassEvent {
    ENGINE_TYPE(PassPointerClickEvent, PassEvent)

public:
    void OnPointerClick(PointerEventData& data) override;
};

class PassPointerDownEvent : public PassEvent {
    ENGINE_TYPE(PassPointerDownEvent, PassEvent)

public:
    void OnPointerDown(PointerEventData& data) override { Pass(EventTriggerType::PointerDown, data); }
};

class PassPointerUpEvent : public PassEvent {
    ENGINE_TYPE(PassPointerUpEvent, PassEvent)

public:
    void OnPointerUp(PointerEventData& data) override { Pass(EventTriggerType::PointerUp, data); }
};

} // namespace Kestrom

namespace Client {

using Kestrom::EventTriggerType;
using Kestrom::PointerEventData;

// Whatever lies below the start of a drag gets its events to the end, wherever the finger goes.
class PassDragEvent : public Kestrom::PassEvent {
    ENGINE_TYPE(PassDragEvent, Kestrom::PassEvent)

public:
    void OnInitializePotentialDrag(PointerEventData& data) override { Pass(EventTriggerType::InitializePotentialDrag, data); }
    void OnBeginDrag(PointerEventData& data) override;
    void OnDrag(PointerEventData& data) override;
    void OnEndDrag(PointerEventData& data) override;

private:
    std::map<int, WeakRef<SceneObject>> dragged; // by finger
};

class PenetratEvent : public Kestrom::PassPointerClickEvent {
    ENGINE_TYPE(PenetratEvent, Kestrom::PassPointerClickEvent)
};

// Hands clicks, presses and releases to several objects.
class UIClickPass : public Kestrom::PassEvent {
    ENGINE_TYPE(UIClickPass, Kestrom::PassEvent)

public:
    enum class PassType { OnlyClick = 0, AllBlock = 1 }; // which objects count: those with a handler, or all

    PassType passType = PassType::OnlyClick;
    int passLayer = 1; // how many, at least one

    void OnPointerClick(PointerEventData& data) override { PassLayers(EventTriggerType::PointerClick, data); }
    void OnPointerDown(PointerEventData& data) override { PassLayers(EventTriggerType::PointerDown, data); }
    void OnPointerUp(PointerEventData& data) override { PassLayers(EventTriggerType::PointerUp, data); }

private:
    void PassLayers(EventTriggerType event, PointerEventData& data);
};
ENGINE_ENUM(UIClickPass::PassType, OnlyClick, AllBlock)

// Authored callbacks for a single event.
class PointerCallback : public ScriptBehaviour, public EventSystems::EventReceiver {
    ENGINE_TYPE(PointerCallback, ScriptBehaviour)

public:
    struct PointerEvent : EngineEvent<PointerEventData*> {};
    PointerEvent callback;
};

class UIPointerDown : public PointerCallback {
    ENGINE_TYPE(UIPointerDown, PointerCallback)

public:
    void OnPointerDown(PointerEventData& data) override { callback.Invoke(&data); }
};

class UIPointerUp : public PointerCallback {
    ENGINE_TYPE(UIPointerUp, PointerCallback)

public:
    void OnPointerUp(PointerEventData& data) override { callback.Invoke(&data); }
};

// Reports to the scripts where a finger comes down on a screen, so that they can show an effect there.
class UIMouseClick : public ScriptBehaviour {
    ENGINE_TYPE(UIMouseClick, ScriptBehaviour)

public:
    std::vector<Ref<SceneObject>> effects;
    Ref<SceneObject> effectInstance;

    void UpdateMouse(); // the same for the left mouse button

private:
    void AskForEffects(int pointer);
    void OnFrame() override;
};

} // namespace Client
