#pragma once

#include "engine/ui/events/EventReceiver.h"

namespace Engine {
struct PointerChange;
}

namespace Engine::EventSystems {

// Sends the player's input to the objects on the canvases, as those were last drawn.
struct EventSystem {
    static void Process(); // once a frame, after the input was read

    // Everything under the data's position, the topmost first.
    static void RaycastAll(PointerEventData& data, std::vector<RaycastResult>& list);
    static bool IsPointerOverObject(int pointer); // as of its last change

    // The object that keys go to. Calls from handlers of the selection are ignored.
    static SceneObject* GetSelected();
    static void SetSelected(SceneObject* object);

    // Calls all enabled components of the object that handle the event; false if there is none. An error of one is logged, the rest go on.
    static bool Execute(SceneObject* object, EventTriggerType event, BaseEventData& data);
    // Does the same on the nearest object with a handler, from this one upwards, and returns that object.
    static SceneObject* ExecuteUp(SceneObject* object, EventTriggerType event, BaseEventData& data);
    // Null for what is `Leaving`.
    static SceneObject* HandlerOf(SceneObject* object, EventTriggerType event);
};

} // namespace Engine::EventSystems
