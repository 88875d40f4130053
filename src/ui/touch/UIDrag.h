#pragma once

#include "engine/object/Actions.h"
#include "engine/scene/AfterCopy.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/events/EventReceiver.h"
#include "engine/ui/layout/ILayout.h"

#include <optional>

namespace Client {

// Lets the player drag its object over everything else and drop it on another one with such a component, which takes what it carries. The
// object itself goes back to where it was.
class UIDrag : public ScriptBehaviour, public EventSystems::EventReceiver, public UI::ILayoutController {
    ENGINE_TYPE(UIDrag, ScriptBehaviour)

public:
    ENGINE_DELEGATE_FAMILY(DropCallBackAction, void, Sys::Object* /*dragData*/, SceneObject* /*dragGo*/);

    bool isCanDrag = false, isCanDrop = false; // whether it can be dragged, and dropped on
    Ref<Sys::Object> dragData;                 // what it carries

    Sys::Action<> beginDragCallback, endDragCallback;
    DropCallBackAction dropCallback; // something was dropped on it

    void Resume(); // goes back

    void OnBeginDrag(EventSystems::PointerEventData& data) override;
    void OnDrag(EventSystems::PointerEventData& data) override;
    void OnEndDrag(EventSystems::PointerEventData& data) override;
    void OnDrop(EventSystems::PointerEventData& data) override;

    // If a layout gives it another place meanwhile, it goes back to that one.
    void SetLayoutHorizontal() override {}
    void SetLayoutVertical() override;

private:
    // How it was before the drag.
    struct Rest {
        Vector3 place; // from its anchors
        bool hasCanvas, overrideSorting;
        int sortingOrder;

        static void Describe(TypeBuilder<Rest>& type);
    };
    Former<Rest> former;       // while it is dragged
    std::optional<int> finger; // the first one: others don't count until it leaves
    Vector3 held;              // where the finger has it
    Vector2 heldFromAnchors;   // the same place, which only a layout changes

    void Hold(const Vector3& place);
    bool IsHeldByOther(const EventSystems::PointerEventData& data) const { return former && finger && finger != data.pointerId; }
    void OnCreate() override { Resume(); } // a copy may come while its source is dragged
    void OnDisable() override { Resume(); }
};

} // namespace Client
