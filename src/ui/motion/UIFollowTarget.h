#pragma once

#include "core/LateTurn.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/ui/canvas/Canvas.h"

namespace Client {

// Keeps something on the screen over something in the scene, as both are seen in the same frame.
class ScreenFollower : public ScriptBehaviour {
    ENGINE_TYPE(ScreenFollower, ScriptBehaviour)

public:
    static constexpr int lateTurn = LateTurn::Names;

    Ref<Transform> target;
    Ref<Camera> gameCamera;
    Ref<Canvas> canvas; // whose plane the rectangle lies in

    // Returns where that point of the scene lies in the rectangle's plane. What is behind the camera lies far beside the screen.
    static Vector3 CalculateScreenPosition(const Vector3& position, const Camera& camera, const Canvas& canvas,
                                           const RectTransform& rectangle);

protected:
    void Follow(const Camera* camera, const Vector3& offset = {});
};

class UIFollowTarget : public ScreenFollower {
    ENGINE_TYPE(UIFollowTarget, ScreenFollower)

public:
    Vector3 Offset; // in the scene

private:
    bool useGameCamera = false; // the one that was authored, else the main one

    void OnCreate() override { useGameCamera = static_cast<bool>(gameCamera); }
    void OnLateFrame() override;
};

// Stands in the scene itself, at the target, and has the scale of `parent`.
class UIAttachName : public ScriptBehaviour {
    ENGINE_TYPE(UIAttachName, ScriptBehaviour)

public:
    static constexpr int lateTurn = LateTurn::Names;

    Ref<Transform> target, parent;

private:
    void OnEnable() override { OnLateFrame(); }
    void OnLateFrame() override;
};

} // namespace Client

namespace Kestrom {

class UIFollowTarget : public Client::ScreenFollower {
    ENGINE_TYPE(UIFollowTarget, Client::ScreenFollower)

private:
    void OnLateFrame() override;
};

} // namespace Kestrom
