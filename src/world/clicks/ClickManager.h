#pragma once

#include "engine/graphics/scene/Camera.h"
#include "engine/object/Actions.h"
#include "engine/physics/Physics.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Touch {
class Gesture;
}

namespace Client {

// Stands beside a camera. A tap outside the user interface reaches the nearest `ClickableObject` there, or else the ground.
class ClickManager final : public ScriptBehaviour {
    ENGINE_TYPE(ClickManager, ScriptBehaviour)

public:
    ENGINE_DELEGATE_FAMILY(ClickGroundDelegate, void, RaycastHit);

    static ClickManager* Instance() { return instance.Get(); } // the last one

    ClickGroundDelegate ListenClickGround(const ClickGroundDelegate& clickDelegate) { return clickGroundEvent += clickDelegate; } // all
    void UnlistenClickGround(const ClickGroundDelegate& clickDelegate) { clickGroundEvent -= clickDelegate; }
    // Ignores taps within a `RectTransform`, in pixels, by its offsets from the anchors. Authored events may call this.
    void SetResearveArea(const Ref<Sys::Object>& area);

private:
    static inline WeakRef<ClickManager> instance;

    Ref<Camera> lookCamera;
    Rect reservedArea;
    ClickGroundDelegate clickGroundEvent;

    void OnTap(Touch::Gesture* gesture);

    void OnCreate() override;
    void OnDestroy() override;
};

} // namespace Client
