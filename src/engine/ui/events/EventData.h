#pragma once

#include "engine/scene/SceneObject.h"

#include <limits>

namespace Engine {
class Camera;
}

namespace Engine::EventSystems {

// What handlers learn about an event.
class AbstractEventData : public Sys::Object {
    ENGINE_TYPE(AbstractEventData, Sys::Object)

public:
    bool IsUsed() const { return isUsed; } // a handler has dealt with it, nobody else needs to
    void Use() { isUsed = true; }
    void Reset() { isUsed = false; }

protected:
    AbstractEventData() = default;

private:
    bool isUsed = false;
};

class BaseEventData : public AbstractEventData {
    ENGINE_TYPE(BaseEventData, AbstractEventData)
};

enum class MoveDirection { Left = 0, Up = 1, Right = 2, Down = 3, None = 4 };
ENGINE_ENUM(MoveDirection, Left, Up, Right, Down, None)

// An arrow key.
class AxisEventData : public BaseEventData {
    ENGINE_TYPE(AxisEventData, BaseEventData)

public:
    MoveDirection moveDir = MoveDirection::None;
};

// A graphic under a point, and its place in the order of drawing.
struct RaycastResult {
    WeakRef<SceneObject> sceneObject;
    WeakRef<Camera> camera; // that draws it; null for overlays
    float cameraDepth = std::numeric_limits<float>::infinity();
    int sortingOrder = 0;
    float distance = 0;    // of its canvas, from the camera
    uint32_t sequence = 0; // among all canvases
    int depth = -1;        // on its own canvas

    bool IsHit() const { return sceneObject.Address(); } // stays true when the object is destroyed
    bool IsDrawnBefore(const RaycastResult& other) const;
};

// One pointer, from its arrival until it leaves: the same object in all its events. Positions are pixels of the screen.
class PointerEventData : public BaseEventData {
    ENGINE_TYPE(PointerEventData, BaseEventData)

public:
    enum class InputButton { Left = 0, Right = 1, Middle = 2 };

    int pointerId = 0; // fingers from 0, the left mouse button is one of them; right -2, middle -3
    int fingerId = 0;  // the same
    InputButton button = InputButton::Left;
    Vector2 position, pressPosition;
    Vector2 delta;       // the way in this frame
    Vector2 scrollDelta; // notches of the wheel
    RaycastResult pointerCurrentRaycast, pointerPressRaycast;

    WeakRef<SceneObject> pointerEnter; // the topmost one under it
    WeakRef<SceneObject> pointerPress; // gets the release; null once the click is lost
    WeakRef<SceneObject> clickTarget;
    WeakRef<SceneObject> pointerDrag;
    bool dragging = false;

    Camera* GetPressEventCamera() const { return pointerPressRaycast.camera.Get(); } // the one to find points on what was pressed with
    std::string ToString() const override;
};
ENGINE_ENUM(PointerEventData::InputButton, Left, Right, Middle)

} // namespace Engine::EventSystems
