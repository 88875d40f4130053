/*
 * Lets a developer walk and fly a downloaded figure through a scene. OnCreate spawns the camera
 * rig, the figure and its shadow; after that, held keys reach OnJoystickUpdate and taps reach
 * OnTap, both of which set goals for the moveable. Flight consists of two glides: TakeOff and Land
 * start a tween through GlideTo, SetHeight applies its values and Arrive ends it. The three flight
 * flags tell these steps apart and block input that would disturb them.
 */
#include "tools/scenes/RuntimeSceneDriver.h"

#include "core/scene/GameLayers.h"
#include "engine/content/Resources.h"
#include "engine/gui/Gui.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Screen.h"
#include "engine/tween/TweenSystem.h"
#include "render/features/projectors/ShadowProjector.h"
#include "tools/scenes/HeldKeys.h"
#include "tools/scenes/RuntimeGUIResMgr.h"

namespace Client {

using Tweening::Tween;
using Tweening::TweenSystem;

ENGINE_DESCRIBE(RuntimeSceneDriver) { type.Field("actorAsset", &RuntimeSceneDriver::actorAsset); }

// std::stoi reads the leading digits and stops at the dot: "1201001.prefab" gives 1201001, divided
// by 1000 that is 1201, and with "2" the path is "TestController/Role/1201_ Controller2". A name
// that doesn't start with a number makes it throw.
std::string RuntimeSceneDriver::GetAnimatorOCPath(const std::string& asset, const std::string& single) {
    return Format("TestController/Role/{0}_ Controller{1}", std::stoi(asset) / 1000, single);
}

void RuntimeSceneDriver::OnCreate() {
    RuntimeGUIResMgr& bundles = RuntimeGUIResMgr::Instance();
    const Ref<SceneObject> rig = Spawn(bundles.LoadPrefab("scenes_prefab", "CameraFollow.prefab"), "camera");
    if (actorAsset.IsEmpty()) actorAsset = {"actors/role/1201001_prefab", "1201001.prefab"};
    SpawnPlayer(bundles.LoadPrefab(actorAsset.bundleName, actorAsset.assetName));
    curFlyHeight = GetGroundHeight();
    // Without a finite ground height the figure's own height stands in, so that TakeOff has a
    // height to glide to.
    if (!std::isfinite(curFlyHeight)) curFlyHeight = player->transform->GetPosition().y;
    moveable->SetMoveCallback(Sys::Action<int>(
        this, +[](Sys::Object& self, int) { static_cast<RuntimeSceneDriver&>(self).SetStatus(0); }));
    if (!animator) throw MissingObject("the figure has no animator");
    const auto controller = Resources::Load<RuntimeAnimatorController>(GetAnimatorOCPath(actorAsset.assetName, "2"));
    if (controller) animator->SetController(controller.Get()); // otherwise it keeps its own controller
    // Needs the figure from SpawnPlayer, because the camera takes its transform as the target.
    FollowPlayer(*rig);
    ListenToGestures();
    InitShadowProjector();
}

void RuntimeSceneDriver::InitShadowProjector() {
    const Ref<SceneObject> projector =
        Spawn(RuntimeGUIResMgr::Instance().LoadPrefab("misc/projector_prefab", "HardShadowProjector.prefab"), "shadow");
    // Looks among the children too, so the projector need not sit on the root of the template.
    auto* shadow = projector->GetComponentInChildren<ShadowProjector>();
    if (!shadow) throw MissingObject("the template of the shadow has no projector");
    shadow->SetTarget(player->transform);
}

float RuntimeSceneDriver::GetGroundHeight(const Vector3& position) const { return moveable->Height(GameLayers::Walkable, position); }

void RuntimeSceneDriver::SetStatus(int status) {
    if (animator) animator->SetInteger("status", status);
}

void RuntimeSceneDriver::OnFrame() {
    if (!moveable) return;
    // Each held key makes its own call, in the order W, S, A, D; they are not added up to one
    // direction.
    if (HeldKeys::Get(KeyCode::W)) OnJoystickUpdate(0, 1);
    if (HeldKeys::Get(KeyCode::S)) OnJoystickUpdate(0, -1);
    if (HeldKeys::Get(KeyCode::A)) OnJoystickUpdate(-1, 0);
    if (HeldKeys::Get(KeyCode::D)) OnJoystickUpdate(1, 0);
}

void RuntimeSceneDriver::OnJoystickUpdate(float fx, float fy) {
    if (!moveable || isFlyUp || isFlyDown) return;
    const Vector2 direction = ActuallyMoveDir({fx, fy});
    // The goal lies 8 units ahead and is set anew in each frame while a key is held. At speed 5
    // that is 1.6 seconds of walking, far longer than a frame, so the walk doesn't stop between
    // frames.
    const Vector3 target = player->transform->GetPosition() + Vector3{direction.x, 0, direction.y} * 8.0f;
    moveable->RotateTo(target, turnSpeed);
    // No finite height means no walkable ground there: the figure has turned, but takes no step.
    if (!std::isfinite(GetGroundHeight(target))) return;
    moveable->MoveTo(target, moveSpeed);
    SetStatus(1);
}

void RuntimeSceneDriver::OnTap(const Vector3& ground) {
    if (isFly) return;
    GoTo(ground);
    SetStatus(1);
}

void RuntimeSceneDriver::SetHeight(float y) {
    // The tween calls this after GlideTo has returned, when the figure may be gone.
    if (!player) return;
    Vector3 position = player->transform->GetPosition();
    position.y = y;
    player->transform->SetPosition(position);
}

void RuntimeSceneDriver::GlideTo(float height) {
    // Ends a walk first, so that it doesn't move the figure along with the tween.
    moveable->StopMove();
    const auto tween = TweenSystem::To(Tweening::Core::DOSetter<float>(Bind<&RuntimeSceneDriver::SetHeight>(*this)),
                                       player->transform->GetPosition().y, height, 1);
    tween->On(Tween::Event::Complete, Tweening::TweenCallback<>(Bind<&RuntimeSceneDriver::Arrive>(*this)));
}

void RuntimeSceneDriver::Arrive() {
    // isFlyUp tells which glide has ended. After take-off isFly stays set and the speed rises to
    // 15; after landing both other flags are cleared, the moveable takes over the figure's
    // position and the speed returns to 5.
    if (std::exchange(isFlyUp, false)) {
        moveSpeed = 15;
        return;
    }
    isFly = isFlyDown = false;
    if (!moveable) return;
    moveable->SetOffset(Vector3::zero);
    moveable->SetPosition(player->transform->GetPosition());
    RemoveWing();
    moveSpeed = 5;
}

void RuntimeSceneDriver::TakeOff() {
    Debug::LogError("旧的飞行系统已经无效！");
    if (!moveable || isFly) return;
    // Both flags are set before the glide begins, so a second press does nothing and taps are
    // ignored from here on.
    isFly = isFlyUp = true;
    GlideTo(curFlyHeight);
}

void RuntimeSceneDriver::Land() {
    Debug::LogError("旧的飞行系统已经无效！");
    if (!moveable || !isFly || isFlyUp || isFlyDown) return;
    const float ground = GetGroundHeight();
    // Returns before isFlyDown is set, so the figure simply flies on.
    if (!std::isfinite(ground)) return Debug::LogError("不能在不可行走区域停止飞行！");
    isFlyDown = true;
    GlideTo(ground);
}

void RuntimeSceneDriver::OnGui() {
    Gui::LabelAt({5, 5, 100, 25}, "Speed:");
    Gui::LabelAt({5, 25, 100, 25}, Format("{0}", moveSpeed));
    {
        // The inner braces end this area before the panel opens its own.
        const Gui::Area area({50, 10, 100, 100});
        moveSpeed = Gui::Slider(moveSpeed, 5, 20);
    }
    if (!isPanelOpen) return;
    const Rect panel = {0, static_cast<float>(Screen::GetHeight()) - 115, 100, 115};
    Gui::BoxAt(panel);
    const Gui::Area area(panel);
    Gui::Label("飞行切换：");
    if (Gui::Button("关闭此面板")) isPanelOpen = false;
    if (Gui::Button("飞行")) TakeOff();
    if (Gui::Button("降落")) Land();
}

} // namespace Client
