/*
 * Drives a figure through a scene without the rest of the client, as a small state machine.
 * OnFrame passes the held direction to Walk or Fly, depending on moveState; a tap starts a walk in
 * the state Tap, which the move callback ends. SwitchFlying changes between ground and air.
 * flyHeight is shared by the keys, the slider and SwitchFlying, and Fly applies it to the figure
 * in each frame.
 */
#include "tools/scenes/SceneDriver.h"

#include "core/host/GameRoot.h"
#include "engine/gui/Gui.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Time.h"
#include "render/scene/SceneOptimize.h"
#include "tools/scenes/HeldKeys.h"
#include "world/navigation/Ground.h"

namespace Client {

ENGINE_DESCRIBE(SceneDriver) {
    type.Field("cameraTemplate", &SceneDriver::cameraTemplate).Field("roleTemplate", &SceneDriver::roleTemplate);
}

void SceneDriver::OnCreate() {
    // Where a client root exists, the object goes before anything is spawned. The moveable then
    // stays null, which OnFrame and SwitchFlying check.
    if (GameRoot::Instance()) return Destroy(sceneObject);
    moveSpeed = 9;
    const Ref<SceneObject> rig = Spawn(cameraTemplate, "camera");
    SpawnPlayer(roleTemplate);
    if (animator) animator->CrossFade("idle", 0.1f);
    moveable->SetMoveCallback(Sys::Action<int>(
        this, +[](Sys::Object& driver, int) {
            auto& self = static_cast<SceneDriver&>(driver);
            // Only a tapped walk ends here. A walk by keys reaches its near goals again and again,
            // and going idle at each would interrupt the running animation; Walk ends it when the
            // keys are released.
            if (self.moveState == MoveState::Tap) self.SetMoveState(MoveState::Idle);
        }));
    FollowPlayer(*rig);
    if (cameraFollow) cameraFollow->TargetOffset = {0, 1.5f, 0};
    ApplyFarPlane();
    ListenToGestures();
}

void SceneDriver::ApplyFarPlane() const {
    const Ref<SceneObject> main = SceneObject::Find("Main");
    const SceneOptimize* optimize = main ? main->GetComponent<SceneOptimize>() : nullptr;
    // Applies the far plane that the scene's "Main" object asks for. If a part is missing, the
    // camera keeps its own.
    if (cameraFollow && GetCamera() && optimize) GetCamera()->farClipPlane = optimize->cameraFarPlane;
}

void SceneDriver::SetMoveState(MoveState state) {
    // Walk sets its state in each frame, so an unchanged state must not start the animation again.
    // The new state is stored even without an animator.
    if (std::exchange(moveState, state) == state || !animator) return;
    animator->CrossFade(state == MoveState::Idle ? "idle" : state == MoveState::Fly ? "QingGongAir1" : "run", 0.2f);
}

void SceneDriver::OnFrame() {
    if (!moveable) return;
    Vector2 direction = HeldKeys::GetDirection();
    if (HeldKeys::Get(KeyCode::Space)) FlashMove();
    // Opposite keys cancel out and count as no key. Two neighbouring keys give (1, 1), which is
    // normalized, so diagonal steps are no faster.
    if (direction != Vector2::zero) direction = ActuallyMoveDir(direction);
    moveState == MoveState::Fly ? Fly(direction) : Walk(direction);
}

void SceneDriver::Walk(const Vector2& direction) {
    if (direction == Vector2::zero) {
        // With no key held, a tapped walk must go on; only a walk by keys is stopped.
        if (moveState != MoveState::Move) return;
        SetMoveState(MoveState::Idle);
        return moveable->StopMove();
    }
    SetMoveState(MoveState::Move);
    // The goal is 2 units ahead and renewed in each frame. At speed 9 it lasts about 0.22 seconds,
    // enough to bridge the time between frames.
    GoTo(moveable->transform->GetPosition() + Vector3{direction.x, 0, direction.y} * 2.0f);
}

void SceneDriver::Fly(const Vector2& direction) {
    const float seconds = Time::GetDeltaTime();
    const Vector3 way = {direction.x, 0, direction.y};
    Vector3 position = moveable->transform->GetPosition() + way * (moveSpeed * seconds);
    if (HeldKeys::Get(KeyCode::Q)) flyHeight += 15 * seconds;
    if (HeldKeys::Get(KeyCode::E)) flyHeight -= 15 * seconds;
    // Keeps the figure from sinking below the ground at its new place: with ground at 12 and
    // flyHeight at 10, it goes to 12.
    flyHeight = std::max(flyHeight, Ground::GetWalkableHeight(position.x, position.z, 0));
    position.y = flyHeight;
    moveable->transform->SetPosition(position);
    // A zero vector has no direction to look in, so the rotation stays.
    if (direction == Vector2::zero) return;
    const Quaternion rotation = moveable->transform->GetRotation();
    // The share of the turn grows with the frame time: 0.02 seconds give 0.2, and from 0.1 seconds
    // on the turn is complete at once.
    moveable->transform->SetRotation(Maths::Slerp(rotation, Quaternion::LookRotation(way), std::min(seconds * turnSpeed, 1.0f)));
}

void SceneDriver::FlashMove() {
    if (!moveTo) return;
    moveable->transform->SetPosition(*moveTo);
    SetMoveState(MoveState::Idle);
    // Forgets the goal, so holding Space jumps once for each tap.
    moveTo.reset();
}

void SceneDriver::OnTap(const Vector3& ground) {
    // Stored before the check, so a tap in flight also gives Space a goal, although the figure
    // doesn't walk there.
    moveTo = ground;
    if (moveState == MoveState::Fly) return;
    SetMoveState(MoveState::Tap);
    GoTo(ground);
}

void SceneDriver::SwitchFlying() {
    if (!moveable) return;
    Vector3 position = moveable->transform->GetPosition();
    const bool lands = moveState == MoveState::Fly;
    if (lands) {
        const float ground = Ground::GetWalkableHeight(position.x, position.z, 0);
        if (!std::isfinite(ground)) return Debug::LogError("不能在不可行走区域停止飞行！");
        position.y = ground;
        moveable->transform->SetPosition(position);
    }
    // Flight starts from the present height, so that the figure doesn't jump in the first frame of
    // Fly.
    flyHeight = position.y;
    moveable->StopMove();
    SetMoveState(lands ? MoveState::Idle : MoveState::Fly);
}

void SceneDriver::OnGui() {
    Gui::LabelAt({5, 5, 50, 100}, Format("速度:{0}", moveSpeed));
    {
        const Gui::Area area({55, 10, 120, 100});
        // Keeps the speed whole: 9.7 on the slider becomes 9.
        moveSpeed = std::floor(Gui::Slider(moveSpeed, 5, 40));
    }
    const Vector2 size = isPanelOpen ? Vector2{200, 150} : Vector2{40, 22};
    const Rect panel = {0, static_cast<float>(Screen::GetHeight()) - size.y, size.x, size.y};
    Gui::BoxAt(panel);
    const Gui::Area area(panel);
    DrawPanel();
}

void SceneDriver::DrawPanel() {
    const char* action = moveState == MoveState::Fly ? "降落" : "飞行";
    // One button does two jobs. On the open panel it closes it; on the closed one it names the
    // flight action, and a press both opens the panel and switches flight. The rest is left to the
    // next pass, since panel and state have just changed.
    if (Gui::Button(isPanelOpen ? "关闭面板" : action)) {
        isPanelOpen = !isPanelOpen;
        if (isPanelOpen) SwitchFlying();
        return;
    }
    if (!isPanelOpen) return;
    Gui::Label("飞行切换：");
    if (Gui::Button(action)) SwitchFlying();
    if (moveState == MoveState::Fly) {
        Gui::Label(Format("垂直高度: {0:0.00}", flyHeight));
        Gui::Label("使用 Q 和 E 可以细调高度");
        flyHeight = Gui::Slider(flyHeight, -500, 500, {Gui::Width(200)});
    } else {
        Gui::Label("点击地面自动寻路");
        Gui::Label("寻路时按 空格 瞬移到目标");
    }
}

} // namespace Client
