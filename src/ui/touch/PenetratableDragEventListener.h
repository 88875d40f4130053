#pragma once

#include "engine/object/Actions.h"
#include "engine/ui/events/EventReceiver.h"
#include "engine/ui/events/GraphicRaycaster.h"

#include <optional>

namespace Client {

// A surface over controls that takes drags for itself and leaves presses and clicks to what lies below it. It follows one finger at a time.
class PenetratableDragEventListener : public ScriptBehaviour, public EventSystems::EventReceiver {
    ENGINE_TYPE(PenetratableDragEventListener, ScriptBehaviour)

public:
    using PointerEventData = EventSystems::PointerEventData;

    Events::EngineAction<PointerEventData*> onBeginDrag, onDrag, onEndDrag;

    // Returns the listener on the component's object, and adds it if needed. Without a raycaster it uses the one above itself.
    static PenetratableDragEventListener* Get(Component& component, UI::GraphicRaycaster* raycaster);
    void ReleaseControl(bool isForce); // by force: as if the finger had stopped, and without a click

    void OnPointerDown(PointerEventData& data) override;
    void OnDrag(PointerEventData& data) override;
    void OnPointerUp(PointerEventData& data) override;

private:
    Ref<UI::GraphicRaycaster> raycaster;
    std::optional<int> finger;
    Ref<PointerEventData> lastEvent;
    WeakRef<SceneObject> pressed; // below
    bool isDrag = false;

    SceneObject* FindBelow(PointerEventData& data, EventSystems::EventTriggerType event);

    void OnDisable() override;
    void OnApplicationFocus(bool hasFocus) override;
};

} // namespace Client
