/*
 * Turns the event calls of the UI toolkit into delegates to which handlers can be added. Each
 * override raises the delegate of its event and does not call the base class, so the base's own
 * handling of that event is replaced. Events without an override here, such as Submit, stay with
 * the base class.
 */
#pragma once

#include "engine/object/Actions.h"
#include "engine/ui/events/EventTrigger.h"

namespace Kestrom {

// Events of the object beside it for code and scripts:
//     listener.DragEvent += Bind<&Map::OnDrag>(*this);
// Events that have a member here never reach the triggers that content has listed.
class EventTriggerListener : public EventSystems::EventTrigger {
    ENGINE_TYPE(EventTriggerListener, EventSystems::EventTrigger)

public:
    // Three signatures, by what the toolkit hands over: pointer events carry the finger's data,
    // selection and cancel just the common part, and moves the axis. A handler has to take the
    // type of its event.
    ENGINE_DELEGATE_FAMILY(PointerEventDelegate, void, EventSystems::PointerEventData*);
    ENGINE_DELEGATE_FAMILY(BaseEventDelegate, void, EventSystems::BaseEventData*);
    ENGINE_DELEGATE_FAMILY(AxisEventDelegate, void, EventSystems::AxisEventData*);

    PointerEventDelegate BeginDragEvent, DragEvent, DropEvent, EndDragEvent, PointerClickEvent, PointerDownEvent, PointerEnterEvent,
        PointerExitEvent, PointerUpEvent;
    BaseEventDelegate CancelEvent, SelectEvent, DeselectEvent, UpdateSelectedEvent;
    AxisEventDelegate MoveEvent;

    // Here and below, the reference becomes a pointer to the same object: handlers are never given
    // null, and what one changes in the data is seen by those called after it.
    void OnBeginDrag(EventSystems::PointerEventData& data) override { Raise(BeginDragEvent, &data); }
    void OnDrag(EventSystems::PointerEventData& data) override { Raise(DragEvent, &data); }
    void OnDrop(EventSystems::PointerEventData& data) override { Raise(DropEvent, &data); }
    void OnEndDrag(EventSystems::PointerEventData& data) override { Raise(EndDragEvent, &data); }
    void OnPointerClick(EventSystems::PointerEventData& data) override { Raise(PointerClickEvent, &data); }
    void OnPointerDown(EventSystems::PointerEventData& data) override { Raise(PointerDownEvent, &data); }
    void OnPointerEnter(EventSystems::PointerEventData& data) override { Raise(PointerEnterEvent, &data); }
    void OnPointerExit(EventSystems::PointerEventData& data) override { Raise(PointerExitEvent, &data); }
    void OnPointerUp(EventSystems::PointerEventData& data) override { Raise(PointerUpEvent, &data); }
    void OnCancel(EventSystems::BaseEventData& data) override { Raise(CancelEvent, &data); }
    void OnSelect(EventSystems::BaseEventData& data) override { Raise(SelectEvent, &data); }
    void OnDeselect(EventSystems::BaseEventData& data) override { Raise(DeselectEvent, &data); }
    void OnUpdateSelected(EventSystems::BaseEventData& data) override { Raise(UpdateSelectedEvent, &data); }
    void OnMove(EventSystems::AxisEventData& data) override { Raise(MoveEvent, &data); }
};

} // namespace Kestrom
