/*
 * Holds what both drivers share: spawning the figure, a camera that follows it, gestures and
 * camera-relative directions. A driver calls SpawnPlayer before FollowPlayer, which needs the
 * figure as its target. Swipes and pinches go to the camera, while a tap is turned into a point on
 * walkable ground for OnTap. OnDestroy undoes the changes to cameras and gesture events.
 */
#include "tools/scenes/WalkingDriver.h"

#include "core/scene/GameLayers.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Instantiate.h"
#include "render/pipeline/cameras/Cameras.h"
#include "world/looks/ActorRender.h"

namespace Client {

using SrpEngine::Cameras;
using Touch::GestureInput;

ENGINE_DESCRIBE(WalkingDriver) {}

Ref<SceneObject> WalkingDriver::Spawn(const Ref<SceneObject>& prefab, const char* what) {
    if (!prefab) throw MissingObject(std::string("there is no template of the ") + what);
    return Instantiate(prefab);
}

void WalkingDriver::SpawnPlayer(const Ref<SceneObject>& prefab) {
    player = Spawn(prefab, "figure");
    if (ActorRender* looks = player->GetComponent<ActorRender>()) looks->SetIsCastShadow(true);
    animator = player->GetComponentInChildren<Animator>();
    // A template without a MoveableObject gets one, so the moveable can be used right after this.
    // The animator may stay null.
    moveable = player->GetOrAddComponent<MoveableObject>();
    moveable->SetGroundLevel(0);
    // The figure starts where the driver's own object stands.
    moveable->SetPosition(transform->GetPosition());
}

void WalkingDriver::FollowPlayer(const SceneObject& rig) {
    // Cameras of the rig are left out, or the new view would be switched off as well. Collecting
    // comes before disabling, as that could change the list of cameras during the loop.
    for (Camera* camera : Camera::AllCameras())
        if (camera->sceneObject->tag == "MainCamera" && !camera->transform->IsChildOf(*rig.transform)) gameCameras.push_back(camera);
    for (const WeakRef<Camera>& camera : gameCameras) camera->SetEnabled(false);
    cameraFollow = rig.GetComponentInChildren<CameraFollow>(true);
    if (!cameraFollow) return;
    cameraFollow->SetEnabled(true);
    cameraFollow->SetTarget(player->transform);
    cameraFollow->SyncImmediate();
}

Camera* WalkingDriver::GetCamera() const {
    return cameraFollow ? cameraFollow->GetComponentInChildren<Camera>(true) : Cameras::GetMainCamera();
}

void WalkingDriver::ListenToGestures() {
    // Gestures need one GestureInput; an existing one is shared.
    if (!GestureInput::Instance()) SceneObject::Make("Gesture Input")->AddComponent<GestureInput>();
    GestureInput::On_Swipe += Bind<&WalkingDriver::OnSwipe>(*this);
    GestureInput::On_Pinch += Bind<&WalkingDriver::OnPinch>(*this);
    GestureInput::On_SimpleTap += Bind<&WalkingDriver::OnSimpleTap>(*this);
}

void WalkingDriver::OnDestroy() {
    for (const WeakRef<Camera>& camera : gameCameras)
        if (camera) camera->SetEnabled(true);
    GestureInput::On_Swipe -= Bind<&WalkingDriver::OnSwipe>(*this);
    GestureInput::On_Pinch -= Bind<&WalkingDriver::OnPinch>(*this);
    GestureInput::On_SimpleTap -= Bind<&WalkingDriver::OnSimpleTap>(*this);
}

void WalkingDriver::RemoveWing() {
    // Clears the member as it destroys the wing, so a second call finds nothing to destroy.
    if (wing) Destroy(std::exchange(wing, nullptr).Get());
    if (animator) animator->SetLayerWeight(1, 0);
}

void WalkingDriver::OnSwipe(Touch::Gesture* gesture) {
    if (cameraFollow) cameraFollow->Swipe(gesture->swipeVector.x, gesture->swipeVector.y);
}

void WalkingDriver::OnPinch(Touch::Gesture* gesture) {
    if (cameraFollow) cameraFollow->Pinch(gesture->deltaPinch);
}

void WalkingDriver::OnSimpleTap(Touch::Gesture* gesture) {
    const Camera* camera = GetCamera();
    if (!moveable || !camera) return;
    RaycastHit hit;
    const Ray ray = camera->ScreenPointToRay({gesture->position.x, gesture->position.y, 0});
    // The ray meets only the walkable layer, so a tap that hits no such ground is dropped.
    if (Physics::Raycast(ray, hit, {.mask = LayerMask::Bit(GameLayers::Walkable)})) OnTap(hit.point);
}

Vector2 WalkingDriver::ActuallyMoveDir(const Vector2& keys) const {
    const Camera* camera = GetCamera();
    const Vector3 forward = camera ? camera->transform->GetForward() : Vector3::forward;
    // Rotates the keys by the camera's heading. If it looks along x, forward is (1, 0, 0): W,
    // which is (0, 1), gives (1, 0), and D, which is (1, 0), gives (0, -1). Normalizing makes up
    // for a camera that looks down, whose forward has a shorter part on the ground.
    return Vector2{forward.x * keys.y + forward.z * keys.x, forward.z * keys.y - forward.x * keys.x}.Normalized();
}

void WalkingDriver::GoTo(const Vector3& target) {
    moveable->RotateTo(target, turnSpeed);
    moveable->MoveTo(target, moveSpeed);
}

} // namespace Client
