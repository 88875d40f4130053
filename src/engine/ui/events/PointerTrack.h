#pragma once

#include "engine/input/Pointers.h"
#include "engine/ui/events/EventData.h"

namespace Engine::EventSystems {

// Turns what one pointer does into events.
class PointerTrack {
public:
    const Ref<PointerEventData> data;

    explicit PointerTrack(int pointer);

    void BeginFrame();
    void Take(const PointerChange& change);
    void EndFrame(); // a drag is reported once a frame; things may have come or gone under a pointer that rests

private:
    std::vector<WeakRef<SceneObject>> entered; // what it is over and all above that, the nearest first
    bool isThere = false;                      // pressed or hovering
    bool isPressed = false, isClickLost = false;
    bool isDragUntold = false;
    bool isLookedUp = false; // in this frame

    void Look(); // for what is under it
    void Enter(SceneObject* object);
    void Press();
    void Move();
    void TellDrag();
    void Release();
    void Cancel();
    void EndPress();
};

} // namespace Engine::EventSystems
