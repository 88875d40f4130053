#pragma once

#include "world/acting/ActorTriggers.h"

namespace Engine {
class Collider;
}

namespace Client {

// Plays what scripts decide in a fight: projectiles, effects of hurts and hits, and the moment at which each hit counts. Authors list all
// of it by the names of skills. Callbacks may be empty.
class ActorController final : public ScriptBehaviour {
    ENGINE_TYPE(ActorController, ScriptBehaviour)

public:
    enum class HurtPositionEnum { Root = 0, HurtPoint = 1 };
    enum class HurtRotationEnum { Target = 0, HitDirection = 1 }; // turned as that place; looking away from the attacker

    struct ProjectileData {
        std::string Action;
        HurtPositionEnum HurtPosition = HurtPositionEnum::Root;
        AssetID Projectile;
        Ref<Transform> FromPosition; // without one the actor

        static void Describe(TypeBuilder<ProjectileData>& type);
    };
    struct HurtData {
        std::string Action;
        AssetID HurtEffect; // once
        HurtPositionEnum HurtPosition = HurtPositionEnum::Root;
        HurtRotationEnum HurtRotation = HurtRotationEnum::Target;
        int HitCount = 0;
        std::string HitInterval; // "0.1|0.2|0.3": seconds after each hit
        AssetID HitEffect;       // with each hit
        HurtPositionEnum HitPosition = HurtPositionEnum::Root;
        HurtRotationEnum HitRotation = HurtRotationEnum::Target;

        static void Describe(TypeBuilder<HurtData>& type);
    };

    AssetID beHurtEffecct;
    Ref<Transform> beHurtPosition;
    bool beHurtAttach = false;
    bool isMainRole = true; // the player's own

    Transform* GetTarget() const { return target.Get(); }
    void SetTarget(Transform* value);

    // Switch parts of the `ActorTriggers` beside it, if there are any.
    void EnableEffect(bool on) { Switch(&ActorTriggers::EnableEffect, on); }
    void EnableHalt(bool on) { Switch(&ActorTriggers::EnableHalt, on); }
    void EnableCameraShake(bool on) { Switch(&ActorTriggers::EnableCameraShake, on); }
    void EnableCameraFOV(bool on) { Switch(&ActorTriggers::EnableCameraFOV, on); }
    void EnableSceneFade(bool on) { Switch(&ActorTriggers::EnableSceneFade, on); }
    void EnableFootsteps(bool on) { Switch(&ActorTriggers::EnableFootsteps, on); }
    void StopEffects();

    void PlayProjectile(const std::string& action, Transform* hurtPoint, const Sys::Action<>& hited);
    void PlayHurtShow(const std::string& skillAction, Transform* root, Transform* hurtPoint, const Sys::Action<>& perHit);
    void PlayHurt(const std::string& skillAction, const Sys::Action<float>& perHit); // the shares of the hits, which add up to 1
    void PlayBeHurt();

private:
    std::vector<ProjectileData> projectiles;
    std::vector<HurtData> hurts;
    Ref<Collider> areaCollider; // these two are authored, and do nothing
    float speed = 0;
    WeakRef<Transform> target;
    WeakRef<ActorTriggers> actorTriggers;

    void Switch(void (ActorTriggers::*enable)(bool), bool on) const {
        if (actorTriggers) (*actorTriggers.*enable)(on);
    }
    const HurtData* FindHurt(const std::string& action) const;

    struct Hurt;
    static Routine Launch(WeakRef<ActorController> self, ProjectileData data, WeakRef<Transform> hurtPoint, Sys::Action<> hited);
    static Routine ShowHurt(WeakRef<ActorController> self, Hurt hurt);
    static Routine ShowHits(WeakRef<ActorController> self, HurtData data, Hurt hurt, Sys::Action<> perHit);
    static Routine ShareHits(WeakRef<ActorController> self, HurtData data, Sys::Action<float> perHit);
    Routine ShowBeHurt(AssetID asset, WeakRef<Transform> position, bool isAttached);

    void OnCreate() override;
};

ENGINE_ENUM(ActorController::HurtPositionEnum, Root, HurtPoint)
ENGINE_ENUM(ActorController::HurtRotationEnum, Target, HitDirection)

} // namespace Client
