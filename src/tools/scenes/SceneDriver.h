#pragma once

#include "tools/scenes/WalkingDriver.h"

namespace Client {

// Makes a bare scene playable, without client root, scripts and server. Authors put it into the scene; a game removes it.
class SceneDriver final : public WalkingDriver {
    ENGINE_TYPE(SceneDriver, WalkingDriver)

public:
    enum class MoveState { Idle = 0, Move = 1, Fly = 2, Tap = 3 };

    Ref<SceneObject> cameraTemplate, roleTemplate; // the main camera with a `CameraFollow`, and a figure

    MoveState GetMoveState() const { return moveState; }
    void SetMoveState(MoveState state);

private:
    MoveState moveState = MoveState::Idle;
    float flyHeight = 0;
    std::optional<Vector3> moveTo; // the ground that was tapped last
    bool isPanelOpen = true;

    void OnCreate() override;
    void OnFrame() override;
    void OnGui() override;
    void OnTap(const Vector3& ground) override;

    void ApplyFarPlane() const;
    void Walk(const Vector2& direction);
    void Fly(const Vector2& direction);
    void FlashMove();
    void SwitchFlying();
    void DrawPanel();
};

} // namespace Client
