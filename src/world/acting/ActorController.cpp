/*
 * Plays the projectiles, hurt effects and hit rhythms of an actor, looked up by the name of an
 * action. The public methods find the entry and start a routine, which spawns the effect from the
 * pool, waits for loading, places it and calls back. Where no entry fits, the callback is raised
 * at once, so that the caller's sequence goes on. The static routines run on the scheduler and can
 * outlast the actor, so they hold it weakly, take their data by value and check again after
 * waiting.
 */
#include "world/acting/ActorController.h"

#include "core/Scheduler.h"
#include "core/files/PathUtilities.h"
#include "engine/object/maths/Random.h"
#include "engine/object/text/Numbers.h"
#include "engine/object/text/Text.h"
#include "engine/physics/colliders/Collider.h"
#include "engine/platform/Debug.h"
#include "world/effects/Projectile.h"

#include <numeric>

namespace Client {

using Kestrom::SceneObjectPool;
using Kestrom::Scheduler;
using Kestrom::WaitSpawnSceneObject;

ENGINE_DESCRIBE(ActorController) {
    type.Field("projectiles", &ActorController::projectiles)
        .Field("hurts", &ActorController::hurts)
        .Field("areaCollider", &ActorController::areaCollider)
        .Field("beHurtEffecct", &ActorController::beHurtEffecct)
        .Field("beHurtPosition", &ActorController::beHurtPosition)
        .Field("beHurtAttach", &ActorController::beHurtAttach)
        .Field("isMainRole", &ActorController::isMainRole)
        .Field("speed", &ActorController::speed);
}

void ActorController::ProjectileData::Describe(TypeBuilder<ProjectileData>& type) {
    type.Field("Action", &ProjectileData::Action)
        .Field("HurtPosition", &ProjectileData::HurtPosition)
        .Field("Projectile", &ProjectileData::Projectile)
        .Field("FromPosition", &ProjectileData::FromPosition);
}

void ActorController::HurtData::Describe(TypeBuilder<HurtData>& type) {
    type.Field("Action", &HurtData::Action)
        .Field("HurtEffect", &HurtData::HurtEffect)
        .Field("HurtPosition", &HurtData::HurtPosition)
        .Field("HurtRotation", &HurtData::HurtRotation)
        .Field("HitCount", &HurtData::HitCount)
        .Field("HitInterval", &HurtData::HitInterval)
        .Field("HitEffect", &HurtData::HitEffect)
        .Field("HitPosition", &HurtData::HitPosition)
        .Field("HitRotation", &HurtData::HitRotation);
}

void ActorController::OnCreate() {
    actorTriggers = GetComponent<ActorTriggers>();
    Debug::LogError("ActorController has been obsoleted at sceneObject " + PathUtilities::GetHierarchyName(*transform) + "!", this);
}

void ActorController::SetTarget(Transform* value) {
    target = value;
    // Looked up anew, since `actorTriggers` is empty until `OnCreate` has run.
    if (auto* triggers = GetComponent<ActorTriggers>()) triggers->target = value;
}

void ActorController::StopEffects() {
    if (actorTriggers) actorTriggers->StopEffects();
}

// Projectiles.

void ActorController::PlayProjectile(const std::string& action, Transform* hurtPoint, const Sys::Action<>& hited) {
    // Entries without an asset are passed over, so a later one for the same action can still be
    // found.
    const auto found =
        std::ranges::find_if(projectiles, [&](const ProjectileData& data) { return data.Action == action && !data.Projectile.IsEmpty(); });
    if (found == projectiles.end()) return Raise(hited);
    Scheduler::RunRoutine(Launch(this, *found, hurtPoint, hited));
}

Routine ActorController::Launch(WeakRef<ActorController> self, ProjectileData data, WeakRef<Transform> hurtPoint, Sys::Action<> hited) {
    // With effects switched off nothing flies, but the hit is still reported, half a second later,
    // in place of the flight.
    if (self->actorTriggers && !self->actorTriggers->IsEffectEnabled()) {
        co_await Seconds(0.5);
        if (self) Raise(hited);
        co_return;
    }
    // Read before the wait, so the shot starts where the actor stood when it was fired, even if
    // loading takes a while. Scale and layer are read afterwards.
    const Vector3 from = (data.FromPosition ? data.FromPosition.Get() : self->transform)->GetPosition();
    const Ref<WaitSpawnSceneObject> spawn = SceneObjectPool::Instance().SpawnAsset(data.Projectile);
    if (spawn->KeepWaiting()) co_await spawn;
    if (!self) co_return;
    if (!spawn->error.empty()) Debug::LogError(spawn->error, self.Get());
    const Ref<SceneObject> instance = spawn->GetInstance();
    auto* projectile = instance ? instance->GetComponent<Projectile>() : nullptr;
    // An asset without a `Projectile` goes back to the pool, and the hit is reported at once, as
    // nothing will fly to report it.
    if (!projectile) {
        if (instance) SceneObjectPool::Instance().Free(instance.Get());
        co_return Raise(hited);
    }
    const Vector3 scale = self->transform->GetLossyScale();
    const int layer = self->sceneObject->layer;
    instance->transform->SetPosition(from);
    instance->transform->SetLocalScale(scale);
    SceneObjectExtensions::SetLayerRecursively(*instance, layer);
    projectile->Play(scale, hurtPoint.Get(), layer, hited, EffectControl::GiveBack(*instance));
}

// Hurts and hits.

// The effect of an attack, and the place where it appears.
struct ActorController::Hurt {
    HurtPositionEnum position;
    HurtRotationEnum rotation;
    AssetID effect;
    WeakRef<Transform> root, hurtPoint;

    Transform* GetPlace() const { return position == HurtPositionEnum::HurtPoint ? hurtPoint.Get() : root.Get(); }
    // Returns false if the instance isn't an effect.
    bool Show(const ActorController& attacker, SceneObject& instance) const {
        // The place must exist: both routines that call this check it after their last wait.
        const Transform& place = *GetPlace();
        return EffectControl::PlayPooled(&instance, attacker.sceneObject->layer, [&](Transform& effect) {
            // Points from the attacker to the place. The height is left out below, so the effect
            // stays upright: a way of (3, 2, 4) makes it look along (3, 0, 4).
            const Vector3 way = place.GetPosition() - attacker.transform->GetPosition();
            const bool isTurned = rotation == HurtRotationEnum::HitDirection;
            effect.SetPositionAndRotation(place.GetPosition(),
                                          isTurned ? Quaternion::LookRotation({way.x, 0, way.z}) : place.GetRotation());
        });
    }
};

const ActorController::HurtData* ActorController::FindHurt(const std::string& action) const {
    const auto found = std::ranges::find(hurts, action, &HurtData::Action);
    return found == hurts.end() ? nullptr : &*found;
}

// The hurt effect appears once, and the hit effect with each hit; the two routines run side by
// side. With no entry or no hits, `perHit` is raised once, at once.
void ActorController::PlayHurtShow(const std::string& skillAction, Transform* root, Transform* hurtPoint, const Sys::Action<>& perHit) {
    const HurtData* data = FindHurt(skillAction);
    if (data && !data->HurtEffect.IsEmpty())
        Scheduler::RunRoutine(ShowHurt(this, {data->HurtPosition, data->HurtRotation, data->HurtEffect, root, hurtPoint}));
    if (!data || data->HitCount <= 0) return Raise(perHit);
    Scheduler::RunRoutine(ShowHits(this, *data, {data->HitPosition, data->HitRotation, data->HitEffect, root, hurtPoint}, perHit));
}

Routine ActorController::ShowHurt(WeakRef<ActorController> self, Hurt hurt) {
    const Ref<WaitSpawnSceneObject> spawn = SceneObjectPool::Instance().SpawnAsset(hurt.effect);
    if (spawn->KeepWaiting()) co_await spawn;
    // The attacker or the place may have gone during loading, and `Show` needs both.
    if (!self || !hurt.GetPlace()) co_return;
    if (const Ref<SceneObject> instance = spawn->GetInstance()) hurt.Show(*self, *instance);
}

// Reads up to the first part that isn't a number. One more hit follows after the last interval.
static std::vector<float> Intervals(const std::string& text) {
    std::vector<float> intervals;
    for (const std::string_view part : Split(text, '|')) {
        const std::optional<float> seconds = TryParseFloat(part);
        // "0.2|x|0.3" therefore gives the single interval 0.2.
        if (!seconds) break;
        intervals.push_back(*seconds);
    }
    return intervals;
}

// Ends at the hit count or when the intervals run out, whichever comes first. With "0.2|0.3" and a
// count of 3, hits fall at 0, 0.2 and 0.5 seconds, plus the time that loading takes.
Routine ActorController::ShowHits(WeakRef<ActorController> self, HurtData data, Hurt hurt, Sys::Action<> perHit) {
    const std::vector<float> intervals = Intervals(data.HitInterval);
    for (size_t i = 0; i < static_cast<size_t>(data.HitCount); ++i) {
        if (!hurt.effect.IsEmpty()) {
            if (!self) co_return;
            const Ref<WaitSpawnSceneObject> spawn = SceneObjectPool::Instance().SpawnAsset(hurt.effect);
            if (spawn->KeepWaiting()) co_await spawn;
            // The hits end here if the attacker or either place has gone. Both places are needed,
            // whichever of them the effect uses.
            if (!self || !hurt.root || !hurt.hurtPoint) co_return;
            const Ref<SceneObject> instance = spawn->GetInstance();
            if (!instance || !hurt.Show(*self, *instance)) co_return;
        }
        // Comes after the effect is shown, so that the two coincide even if the effect had to load
        // first.
        Raise(perHit);
        if (i >= intervals.size()) co_return;
        co_await Seconds(intervals[i]);
    }
}

// Splits one blow into hits and passes the share of each to `perHit`. Without an entry or hits,
// the full share of 1 goes out at once.
void ActorController::PlayHurt(const std::string& skillAction, const Sys::Action<float>& perHit) {
    const HurtData* data = FindHurt(skillAction);
    if (!data || data->HitCount <= 0) return Raise(perHit, 1.0f);
    Scheduler::RunRoutine(ShareHits(this, *data, perHit));
}

Routine ActorController::ShareHits(WeakRef<ActorController> self, HurtData data, Sys::Action<float> perHit) {
    const std::vector<float> intervals = Intervals(data.HitInterval);
    // The caller has ruled out counts of 0 and below. A negative one would turn into a huge size
    // here, and 0 would leave nothing to divide by.
    std::vector<int> weights(static_cast<size_t>(data.HitCount));
    for (int& weight : weights) weight = Random::Range(10, 99);
    const auto sum = static_cast<float>(std::accumulate(weights.begin(), weights.end(), 0));
    for (size_t i = 0; i < weights.size(); ++i) {
        // Weights of 20, 30 and 50 give shares of 0.2, 0.3 and 0.5. They add up to 1, apart from
        // rounding, if there are enough intervals for all the hits.
        Raise(perHit, static_cast<float>(weights[i]) / sum);
        if (i >= intervals.size()) co_return;
        co_await Seconds(intervals[i]);
        if (!self) co_return;
    }
}

void ActorController::PlayBeHurt() {
    // Started on this component and not on the scheduler, as the routine is a member and uses
    // `sceneObject` after its wait.
    if (!beHurtEffecct.IsEmpty()) StartRoutine(ShowBeHurt(beHurtEffecct, beHurtPosition ? beHurtPosition.Get() : transform, beHurtAttach));
}

Routine ActorController::ShowBeHurt(AssetID asset, WeakRef<Transform> position, bool isAttached) {
    const Ref<WaitSpawnSceneObject> spawn = SceneObjectPool::Instance().SpawnAsset(asset);
    if (spawn->KeepWaiting()) co_await spawn;
    // The place is held weakly and may have gone while the effect was loading.
    if (!position) co_return;
    const Ref<SceneObject> instance = spawn->GetInstance();
    EffectControl::PlayPooled(instance.Get(), sceneObject->layer, [&](Transform& effect) {
        // Attached, the effect moves along with the place; otherwise it stays where the place was
        // when loading ended.
        if (isAttached)
            effect.SetParent(position.Get(), false);
        else
            effect.SetPositionAndRotation(position->GetPosition(), position->GetRotation());
    });
}

} // namespace Client
