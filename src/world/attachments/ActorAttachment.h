#pragma once

#include "core/LateTurn.h"
#include "engine/animation/Animator.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Where things are put on an actor, and what he rides.
class ActorAttachment final : public ScriptBehaviour {
    ENGINE_TYPE(ActorAttachment, ScriptBehaviour)

public:
    static constexpr int lateTurn = LateTurn::Riders;

    Ref<Transform> weaponRoot; // stands where he does

    int GetProf() const { return prof; }
    Transform* GetAttachPoint(int index); // himself, if there is no such

    bool HasMount() const { return static_cast<bool>(mount); }
    SceneObject* GetMount() const { return mount.Get(); }
    void AddMount(SceneObject* object) { Mount(object, false); } // with a point of his body on the saddle
    void AddFightMount(SceneObject* object) { Mount(object, true); }
    void RemoveMount(); // back to the place of his parent, also if the mount is gone
    void SetMountUpTriggerEnable(bool on) { enable = on; }
    void JumpUp(int) {}

private:
    int prof = 0;
    std::vector<Ref<Transform>> attachPoints;
    Ref<Animator> animator, mountAnimator; // the second one walks as he does
    bool enable = true;                    // he climbs down visibly
    bool isMounted = false, isFightMount = false;
    WeakRef<SceneObject> mount;
    WeakRef<Transform> mountPoint, mountAttach;

    void Mount(SceneObject* object, bool isForFight);
    void FollowMount();

    void OnCreate() override { animator = GetComponent<Animator>(); }
    void OnLateFrame() override;
};

} // namespace Client
