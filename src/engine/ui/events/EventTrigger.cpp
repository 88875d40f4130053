/*
 * Describes the fields by name and runs the entries that match an event, in list order.
 */
#include "engine/ui/events/EventTrigger.h"

namespace Engine::EventSystems {

ENGINE_DESCRIBE(EventTrigger) { type.Field("triggers", &EventTrigger::triggers); }

void EventTrigger::Entry::Describe(TypeBuilder<Entry>& type) { type.Field("eventID", &Entry::eventID).Field("callback", &Entry::callback); }

void EventTrigger::Call(EventTriggerType event, BaseEventData& data) {
    // Entries removed by a callback still run this time, added ones don't.
    const std::vector<Entry> now = triggers; // callbacks may change the list
    for (const Entry& entry : now)
        if (entry.eventID == event) entry.callback.Invoke(&data);
}

} // namespace Engine::EventSystems
