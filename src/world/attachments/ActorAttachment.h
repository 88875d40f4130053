#pragma once

#include "core/LateTurn.h"
#include "engine/animation/Animator.h"
#include "engine/scene/AfterCopy.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Holds the points where things are attached to an actor, and the mount that the actor rides.
class ActorAttachment final : public ScriptBehaviour {
    ENGINE_TYPE(ActorAttachment, ScriptBehaviour)

public:
    static constexpr int lateTurn = LateTurn::Riders;

    Ref<Transform> weaponRoot; // keeps the actor's position

    int GetProf() const { return prof; }
    Transform* GetAttachPoint(int index); // the actor itself if there is no such point

    bool IsRiding() const { return isMounted; } // until `RemoveMount`
    bool HasMount() const { return static_cast<bool>(mount); }
    SceneObject* GetMount() const { return mount.Get(); }
    void AddMount(SceneObject* object) { Mount(object, false); } // a point of the body lies on the saddle
    void AddFightMount(SceneObject* object) { Mount(object, true); }
    void RemoveMount(); // returns to the parent's place, also if the mount is gone
    void SetMountUpTriggerEnable(bool on) { enable = on; }
    void JumpUp(int) {}

private:
    int prof = 0;
    std::vector<Ref<Transform>> attachPoints;
    Ref<Animator> animator, mountAnimator; // the second one gets the first one's speed and status
    bool enable = true;                    // dismounts with an animation
    bool isMounted = false, isFightMount = false;
    WeakRef<SceneObject> mount;
    WeakRef<Transform> mountPoint, mountAttach;

    void Mount(SceneObject* object, bool isForFight);
    void FollowMount();
    void StandUp();
    void TakeOver(const ActorAttachment& source, const Copies& copies);

    void OnCreate() override { animator = GetComponent<Animator>(); }
    void OnEnable() override;
    void OnLateFrame() override;
};

} // namespace Client
