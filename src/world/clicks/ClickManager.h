#pragma once

#include "engine/graphics/scene/Camera.h"
#include "engine/object/Delegate.h"
#include "engine/physics/Physics.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Touch {
class Gesture;
}

namespace Client {

// Stands beside a camera. A tap beside the user interface goes to the nearest `ClickableObject` in view of it, else to the ground.
class ClickManager final : public ScriptBehaviour {
    ENGINE_TYPE(ClickManager, ScriptBehaviour)

public:
    struct ClickGroundDelegate : Delegate<void(RaycastHit)> {
        using Delegate::Delegate;
        ClickGroundDelegate(Delegate delegate = {}) : Delegate(std::move(delegate)) {}
    };

    static ClickManager* Instance() { return instance.Get(); } // the last one

    ClickGroundDelegate ListenClickGround(const ClickGroundDelegate& clickDelegate) { return clickGroundEvent += clickDelegate; } // all
    void UnlistenClickGround(const ClickGroundDelegate& clickDelegate) { clickGroundEvent -= clickDelegate; }
    // Where taps do not count: a `RectTransform`, from corner to corner as it lies from its anchors, in pixels. Authored events may say so.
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
