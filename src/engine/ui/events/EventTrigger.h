/*
 * Lets events be answered by callbacks from a list instead of by code in a new class. Each
 * override only passes its event's type on to the private Call, which invokes the matching entries
 * of triggers. The data goes along as a BaseEventData pointer, so a callback that wants a position
 * or a direction has to cast it.
 */
#pragma once

#include "engine/object/EngineEvent.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/ui/events/EventReceiver.h"

namespace Engine::EventSystems {

// Calls the listed callbacks when their events come. It handles all events, so none gets to the objects above.
class EventTrigger : public ScriptBehaviour, public EventReceiver {
    ENGINE_TYPE(EventTrigger, ScriptBehaviour)

public:
    struct TriggerEvent : EngineEvent<BaseEventData*> {};
    struct Entry {
        EventTriggerType eventID = EventTriggerType::PointerClick;
        TriggerEvent callback;

        static void Describe(TypeBuilder<Entry>& type);
    };
    // Several entries may name the same event; all of them are invoked.
    std::vector<Entry> triggers;

    // Being overridden is what claims an event, not having an entry: with PointerClick alone in
    // the list, a Scroll is still taken here and calls nothing.
    void OnPointerEnter(PointerEventData& data) override { Call(EventTriggerType::PointerEnter, data); }
    void OnPointerExit(PointerEventData& data) override { Call(EventTriggerType::PointerExit, data); }
    void OnPointerDown(PointerEventData& data) override { Call(EventTriggerType::PointerDown, data); }
    void OnPointerUp(PointerEventData& data) override { Call(EventTriggerType::PointerUp, data); }
    void OnPointerClick(PointerEventData& data) override { Call(EventTriggerType::PointerClick, data); }
    void OnInitializePotentialDrag(PointerEventData& data) override { Call(EventTriggerType::InitializePotentialDrag, data); }
    void OnBeginDrag(PointerEventData& data) override { Call(EventTriggerType::BeginDrag, data); }
    void OnDrag(PointerEventData& data) override { Call(EventTriggerType::Drag, data); }
    void OnEndDrag(PointerEventData& data) override { Call(EventTriggerType::EndDrag, data); }
    void OnDrop(PointerEventData& data) override { Call(EventTriggerType::Drop, data); }
    void OnScroll(PointerEventData& data) override { Call(EventTriggerType::Scroll, data); }
    void OnUpdateSelected(BaseEventData& data) override { Call(EventTriggerType::UpdateSelected, data); }
    void OnSelect(BaseEventData& data) override { Call(EventTriggerType::Select, data); }
    void OnDeselect(BaseEventData& data) override { Call(EventTriggerType::Deselect, data); }
    void OnSubmit(BaseEventData& data) override { Call(EventTriggerType::Submit, data); }
    void OnCancel(BaseEventData& data) override { Call(EventTriggerType::Cancel, data); }
    // Here the data is an AxisEventData, with the direction in moveDir.
    void OnMove(AxisEventData& data) override { Call(EventTriggerType::Move, data); }

private:
    void Call(EventTriggerType event, BaseEventData& data);
};

} // namespace Engine::EventSystems
