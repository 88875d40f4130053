/*
 * Names the pointer and key events and pairs each with an empty virtual method, so that a
 * component overrides just what it wants. Callers pass an EventTriggerType; its number picks a row
 * of the table in EventSystem.cpp, which leads to a Callback from Calls and to the method to run.
 * NoteInterface notes the callbacks for a component's Type, and EventSystem asks by HasCallback
 * before it calls. A new event thus needs an entry in the enumeration, a method, a Callback, a
 * line in NoteInterface and a row of that table.
 */
#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/events/EventData.h"

namespace Engine::EventSystems {

// In the order of the callbacks below.
enum class EventTriggerType {
    // The values count up from 0 and serve as indices into the handlers table, so a new one in the
    // middle must get its row at the same place there: PointerClick is 4, the fifth row.
    PointerEnter,
    PointerExit,
    PointerDown,
    PointerUp,
    PointerClick,
    InitializePotentialDrag,
    BeginDrag,
    Drag,
    EndDrag,
    Drop,
    Scroll,
    UpdateSelected,
    Select,
    Deselect,
    Submit,
    Cancel,
    Move
};
ENGINE_ENUM(EventTriggerType, PointerEnter, PointerExit, PointerDown, PointerUp, PointerClick, InitializePotentialDrag, BeginDrag, Drag,
            EndDrag, Drop, Scroll, UpdateSelected, Select, Deselect, Submit, Cancel, Move)

// A second base for components that handle pointers and keys. They handle exactly those events whose callbacks they override; the others
// go on to the objects above.
struct EventReceiver {
    virtual void OnPointerEnter(PointerEventData&) {} // these two: of everything above what is under the pointer, too
    virtual void OnPointerExit(PointerEventData&) {}
    virtual void OnPointerDown(PointerEventData&) {}
    virtual void OnPointerUp(PointerEventData&) {}
    virtual void OnPointerClick(PointerEventData&) {}
    virtual void OnInitializePotentialDrag(PointerEventData&) {} // pressed, and not yet moved
    virtual void OnBeginDrag(PointerEventData&) {}
    virtual void OnDrag(PointerEventData&) {}
    virtual void OnEndDrag(PointerEventData&) {}
    virtual void OnDrop(PointerEventData&) {} // something was dragged here
    virtual void OnScroll(PointerEventData&) {}
    virtual void OnUpdateSelected(BaseEventData&) {} // in every frame; to use the data keeps this frame's keys
    virtual void OnSelect(BaseEventData&) {}
    virtual void OnDeselect(BaseEventData&) {}
    virtual void OnSubmit(BaseEventData&) {}
    virtual void OnCancel(BaseEventData&) {}
    virtual void OnMove(AxisEventData&) {}

    struct Calls {
        // The numbers run from 32 to 48 without gaps, in the order of EventTriggerType:
        // PointerEnter is 0 there and 32 here, Move 16 and 48.
        static constexpr Callback PointerEnter{32, "OnPointerEnter"}, PointerExit{33, "OnPointerExit"}, PointerDown{34, "OnPointerDown"},
            PointerUp{35, "OnPointerUp"}, PointerClick{36, "OnPointerClick"}, InitializePotentialDrag{37, "OnInitializePotentialDrag"},
            BeginDrag{38, "OnBeginDrag"}, Drag{39, "OnDrag"}, EndDrag{40, "OnEndDrag"}, Drop{41, "OnDrop"}, Scroll{42, "OnScroll"},
            UpdateSelected{43, "OnUpdateSelected"}, Select{44, "OnSelect"}, Deselect{45, "OnDeselect"}, Submit{46, "OnSubmit"},
            Cancel{47, "OnCancel"}, Move{48, "OnMove"};
    };
    template <class T> static void NoteInterface(Type& type) {
        ENGINE_NOTE_CALLBACK(EventReceiver, PointerEnter, PointerEventData&);
        ENGINE_NOTE_CALLBACK(EventReceiver, PointerExit, PointerEventData&);
        ENGINE_NOTE_CALLBACK(EventReceiver, PointerDown, PointerEventData&);
        ENGINE_NOTE_CALLBACK(EventReceiver, PointerUp, PointerEventData&);
        ENGINE_NOTE_CALLBACK(EventReceiver, PointerClick, PointerEventData&);
        ENGINE_NOTE_CALLBACK(EventReceiver, InitializePotentialDrag, PointerEventData&);
        ENGINE_NOTE_CALLBACK(EventReceiver, BeginDrag, PointerEventData&);
        ENGINE_NOTE_CALLBACK(EventReceiver, Drag, PointerEventData&);
        ENGINE_NOTE_CALLBACK(EventReceiver, EndDrag, PointerEventData&);
        ENGINE_NOTE_CALLBACK(EventReceiver, Drop, PointerEventData&);
        ENGINE_NOTE_CALLBACK(EventReceiver, Scroll, PointerEventData&);
        ENGINE_NOTE_CALLBACK(EventReceiver, UpdateSelected, BaseEventData&);
        ENGINE_NOTE_CALLBACK(EventReceiver, Select, BaseEventData&);
        ENGINE_NOTE_CALLBACK(EventReceiver, Deselect, BaseEventData&);
        ENGINE_NOTE_CALLBACK(EventReceiver, Submit, BaseEventData&);
        ENGINE_NOTE_CALLBACK(EventReceiver, Cancel, BaseEventData&);
        ENGINE_NOTE_CALLBACK(EventReceiver, Move, AxisEventData&);
    }

protected:
    // Protected and not virtual: outside code can't delete a component through an EventReceiver
    // pointer, as this is only a second base and doesn't own the object.
    ~EventReceiver() = default;
};

} // namespace Engine::EventSystems
