/*
 * Seats an actor on a mount and keeps him there. `Mount` picks a saddle on the mount and a seat on
 * the actor, `OnLateFrame` brings the two together, and `RemoveMount` leads back through
 * `StandUp`. `isMounted` outlives the weak `mount`: if the mount is destroyed, he counts as riding
 * until `RemoveMount` or `OnEnable` clears it.
 */
#include "world/attachments/ActorAttachment.h"

#include "core/scene/SceneExtensions.h"

namespace Client {

ENGINE_DESCRIBE(ActorAttachment) {
    type.Field("prof", &ActorAttachment::prof)
        .Field("attachPoints", &ActorAttachment::attachPoints)
        .Field("mountAnimator", &ActorAttachment::mountAnimator);
    AfterCopy<ActorAttachment, &ActorAttachment::TakeOver>();
}

// A copy rides on if its mount was copied along.
void ActorAttachment::TakeOver(const ActorAttachment& source, const Copies& copies) {
    weaponRoot = copies.Of(source.weaponRoot);
    enable = source.enable;
    isMounted = source.isMounted, isFightMount = source.isFightMount;
    mount = copies.Of(source.mount), mountPoint = copies.Of(source.mountPoint), mountAttach = copies.Of(source.mountAttach);
    if (isMounted && !mount) StandUp();
}

Transform* ActorAttachment::GetAttachPoint(int index) {
    return index >= 0 && index < std::ssize(attachPoints) ? attachPoints[static_cast<size_t>(index)].Get() : transform;
}

void ActorAttachment::Mount(SceneObject* object, bool isForFight) {
    constexpr int fightPoint = 5, ridingPoint = 8;
    // Leaves an earlier mount first, so a null object simply dismounts.
    RemoveMount();
    if (!object) return;
    isMounted = true;
    isFightMount = isForFight;
    mount = object;
    Transform* saddle = TransformExtensions::FindByName(*object->transform, "mount_point");
    mountPoint = saddle ? saddle : object->transform;
    Transform* seat = GetAttachPoint(isForFight ? fightPoint : ridingPoint);
    // A point may be listed but empty, which `GetAttachPoint` passes on as null.
    mountAttach = seat ? seat : transform;
    if (!animator) return;
    animator->ResetTrigger("MountDown"); // nothing may have taken the last one
    animator->SetBool("mount", true);
}

// Returns to the parent's place.
void ActorAttachment::StandUp() {
    isMounted = false;
    mount = nullptr;
    transform->SetLocalPosition({});
    transform->SetLocalRotation({});
}

void ActorAttachment::RemoveMount() {
    if (!isMounted) return;
    StandUp();
    if (!animator || !animator->IsInitialized() || animator->GetLayerCount() < 2) return; // a paused one learns of it, too
    animator->SetBool("mount", false);
    // `enable` decides only on the trigger; the bool and the layer weights change either way.
    if (enable) animator->SetTrigger("MountDown");
    for (const int layer : {2, 3}) animator->SetLayerWeight(layer, 0);
}

// His animator has started over. The mount may have gone while he was away, as in a pool.
void ActorAttachment::OnEnable() {
    if (!isMounted) return;
    if (!mount) return StandUp();
    if (animator) animator->SetBool("mount", true);
}

void ActorAttachment::OnLateFrame() {
    if (mount && mountPoint && mountAttach) FollowMount();
    // Comes after the mount, so that the weapon root gets this frame's position.
    if (weaponRoot) weaponRoot->SetPosition(transform->GetPosition());
}

void ActorAttachment::FollowMount() {
    static const AnimatorName status = "status", speed = "speed";
    const Vector3 saddle = mountPoint->GetPosition();
    // On a fight mount his own origin goes to the saddle, and the mount's animator is left alone.
    if (isFightMount) return transform->SetPosition(saddle);
    // Moves him by the gap between seat and saddle: with the saddle at height 2, the seat at 1 and
    // his origin at 0, he goes to 1 and the seat lands on 2.
    transform->SetPosition(saddle - mountAttach->GetPosition() + transform->GetPosition());
    if (!animator || !mountAnimator) return;
    mountAnimator->SetInteger(status, animator->GetInteger(status));
    mountAnimator->SetFloat(speed, animator->GetFloat(speed));
}

} // namespace Client
