#pragma once

#include "engine/animation/Animator.h"
#include "engine/gestures/GestureInput.h"
#include "engine/scene/ScriptBehaviour.h"
#include "world/actors/MoveableObject.h"
#include "world/cameras/CameraFollow.h"

namespace Client {

// Base of the drivers with which developers walk a figure through a scene, by keys and taps. It also shows panels for this.
class WalkingDriver : public ScriptBehaviour {
    ENGINE_TYPE(WalkingDriver, ScriptBehaviour)

public:
    SceneObject* GetPlayer() const { return player.Get(); }
    void RemoveWing();

protected:
    Ref<SceneObject> player, wing;
    Ref<CameraFollow> cameraFollow;
    Ref<Animator> animator;
    Ref<MoveableObject> moveable;
    float moveSpeed = 5; // units a second

    static constexpr float turnSpeed = 10;

    // Both raise an error without a template.
    static Ref<SceneObject> Spawn(const Ref<SceneObject>& prefab, const char* what);
    void SpawnPlayer(const Ref<SceneObject>& prefab);
    void FollowPlayer(const SceneObject& rig);
    void ListenToGestures();
    void OnDestroy() override;

    Camera* GetCamera() const;
    Vector2 ActuallyMoveDir(const Vector2& keys) const; // on the ground, as the camera sees it: x and z
    void GoTo(const Vector3& target);

    virtual void OnTap(const Vector3& ground) = 0;

private:
    std::vector<WeakRef<Camera>> gameCameras; // switched off meanwhile, as there may be only one main camera

    void OnSwipe(Touch::Gesture* gesture);
    void OnPinch(Touch::Gesture* gesture);
    void OnSimpleTap(Touch::Gesture* gesture);
};

} // namespace Client
