#pragma once

#include "engine/object/EngineEvent.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/ui/events/EventReceiver.h"

namespace Engine::EventSystems {

// Raises an event of its own for each that it is listed for. It handles all of them, so none gets to the objects above.
class EventTrigger : public ScriptBehaviour, public EventReceiver {
    ENGINE_TYPE(EventTrigger, ScriptBehaviour)

public:
    struct TriggerEvent : EngineEvent<BaseEventData*> {};
    struct Entry {
        EventTriggerType eventID = EventTriggerType::PointerClick;
        TriggerEvent callback;

        static void Describe(TypeBuilder<Entry>& type);
    };
    std::vector<Entry> triggers;

    void OnPointerEnter(PointerEventData& data) override { Raise(EventTriggerType::PointerEnter, data); }
    void OnPointerExit(PointerEventData& data) override { Raise(EventTriggerType::PointerExit, data); }
    void OnPointerDown(PointerEventData& data) override { Raise(EventTriggerType::PointerDown, data); }
    void OnPointerUp(PointerEventData& data) override { Raise(EventTriggerType::PointerUp, data); }
    void OnPointerClick(PointerEventData& data) override { Raise(EventTriggerType::PointerClick, data); }
    void OnInitializePotentialDrag(PointerEventData& data) override { Raise(EventTriggerType::InitializePotentialDrag, data); }
    void OnBeginDrag(PointerEventData& data) override { Raise(EventTriggerType::BeginDrag, data); }
    void OnDrag(PointerEventData& data) override { Raise(EventTriggerType::Drag, data); }
    void OnEndDrag(PointerEventData& data) override { Raise(EventTriggerType::EndDrag, data); }
    void OnDrop(PointerEventData& data) override { Raise(EventTriggerType::Drop, data); }
    void OnScroll(PointerEventData& data) override { Raise(EventTriggerType::Scroll, data); }
    void OnUpdateSelected(BaseEventData& data) override { Raise(EventTriggerType::UpdateSelected, data); }
    void OnSelect(BaseEventData& data) override { Raise(EventTriggerType::Select, data); }
    void OnDeselect(BaseEventData& data) override { Raise(EventTriggerType::Deselect, data); }
    void OnSubmit(BaseEventData& data) override { Raise(EventTriggerType::Submit, data); }
    void OnCancel(BaseEventData& data) override { Raise(EventTriggerType::Cancel, data); }
    void OnMove(AxisEventData& data) override { Raise(EventTriggerType::Move, data); }

private:
    void Raise(EventTriggerType event, BaseEventData& data);
};

} // namespace Engine::EventSystems
