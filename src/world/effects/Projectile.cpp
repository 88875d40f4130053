/*
 * Flies projectiles towards a target that may move, one step a frame. `Flight` advances a point
 * along the straight line and derives the visible position from it with two curves.
 * `ProjectileSingle` carries its own object this way, while `ProjectileMulitiply` steps a list of
 * `ProjectileObject`, which have their own delays, speeds and effects. `Begin` has to run before
 * `Step`, because progress is measured from the start that it records. The stored callbacks also
 * mark a flight as under way, so they are cleared before they are called.
 */
#include "world/effects/Projectile.h"

#include "core/host/GameRoot.h"
#include "core/host/scripts/EventDispatcher.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"

namespace Kestrom {

void Flight::Begin(const Vector3& from, const Quaternion& turn) {
    position = startPosition = normalPosition = from;
    rotation = turn;
}

// Compares what is left with the distance from the start to where the target is now. If that
// distance is 10 and the straight point is 4 away, progress is 0.6. A start on the target gives 0
// instead of a division by zero.
float Flight::GetProgress(const Vector3& target) const {
    const float whole = (target - startPosition).Magnitude();
    return whole > 0 ? 1 - (target - normalPosition).Magnitude() / whole : 0;
}

bool Flight::Step(const Vector3& target, float speed) {
    const Vector3 way = target - normalPosition, direction = way.Normalized();
    const float step = speed * Time::GetDeltaTime();
    if (way.Magnitude() <= step || direction == Vector3::zero) { // the direction is zero when it is almost there
        position = target;
        return false;
    }
    // Progress is taken before the straight point moves, so both curves are read where the frame
    // began. A multiplier near 0 skips its curve.
    const auto offset = [at = GetProgress(target)](const AnimationCurve& curve, float multiplier) {
        return Maths::Approximately(multiplier, 0) ? 0 : multiplier * curve.Evaluate(at);
    };
    normalPosition += direction * step;
    // The bend is added to the straight point anew in each step and does not pile up. The cross
    // product shrinks as the flight gets steeper, so a vertical flight is not bent sideways.
    position = normalPosition + Maths::Cross(direction, Vector3::up) * offset(moveXCurve, moveXMultiplier) +
               Vector3::up * offset(moveYCurve, moveYMultiplier);
    // There is no direction to look in when the bend lands exactly on the target; the last
    // rotation stays.
    if (position != target) rotation = Quaternion::LookRotation(target - position);
    return true;
}

void ProjectileObject::Describe(TypeBuilder<ProjectileObject>& type) {
    type.Field("effectTemplate", &ProjectileObject::effectTemplate)
        .Field("delay", &ProjectileObject::delay)
        .Field("speedBase", &ProjectileObject::speedBase)
        .Field("speedCurve", &ProjectileObject::speedCurve)
        .Field("speedMultiplier", &ProjectileObject::speedMultiplier)
        .Field("targetOffset", &ProjectileObject::targetOffset)
        .Field("hitEffect", &ProjectileObject::hitEffect);
    DescribeCurves(type);
}

void ProjectileObject::Play(const Vector3& scale, const Vector3& from, int onLayer) {
    sourceScale = scale;
    layer = onLayer;
    Begin(from, Quaternion::identity);
    delayTime = delay;
    playing = true;
    started = false;
}

void ProjectileObject::Step(const Vector3& targetPosition) {
    if (!playing) return;
    // The frame that uses up the delay also flies. With a delay of 0.1 and frames of 0.04 that is
    // the third one.
    if (!started) {
        delayTime -= Time::GetDeltaTime();
        if (delayTime > 0) return;
        started = true;
        effect = RunningEffect(EffectControl::PlayPooled(EffectControl::Spawn(effectTemplate.Get()), std::nullopt,
                                                         [this](Transform& at) { at.SetPosition(position); }));
    }
    const Vector3 aim = targetPosition + targetOffset;
    // With the default 5 and 5, a curve value of 0.5 gives 7.5 units a second.
    playing = Flight::Step(aim, speedBase + speedMultiplier * speedCurve.Evaluate(GetProgress(aim)));
    if (EffectControl* flying = effect.Get()) flying->transform->SetPositionAndRotation(position, rotation);
    if (playing) return;
    // The flying effect ends before the hit is shown. By now `position` is the aim itself, and
    // `rotation` is still that of the last frame in flight.
    Stop();
    EffectControl::PlayPooled(EffectControl::Spawn(hitEffect.Get()), layer, [this](Transform& at) {
        at.SetPositionAndRotation(position, rotation);
        at.SetLocalScale(sourceScale);
    });
}

void ProjectileObject::Stop() {
    playing = false;
    if (EffectControl* flying = effect.Get()) flying->Stop();
    effect = {};
}

} // namespace Kestrom

namespace Client {

using Kestrom::EffectControl;

ENGINE_DESCRIBE(Projectile) {}

void Projectile::Aim(Transform* at) {
    target = at;
    targetPosition = transform->GetPosition();
}

const Vector3& Projectile::GetTargetPosition() {
    if (target) targetPosition = target->GetPosition();
    return targetPosition;
}

ENGINE_DESCRIBE(ProjectileSingle) {
    type.Field("speed", &ProjectileSingle::speed)
        .Field("acceleration", &ProjectileSingle::acceleration)
        .Field("hitEffect", &ProjectileSingle::hitEffect)
        .Field("hitEffectWithRotation", &ProjectileSingle::hitEffectWithRotation);
    // `Flight` is no engine type, so its fields have to be described by the class that inherits
    // them.
    ProjectileSingle::DescribeCurves(type);
}

void ProjectileSingle::Play(const Vector3& scale, Transform* target, int onLayer, const Sys::Action<>& onHit, const Sys::Action<>& onEnd) {
    sourceScale = scale;
    layer = onLayer;
    hited = onHit;
    complete = onEnd;
    Aim(target);
    Begin(transform->GetPosition(), transform->GetRotation());
    currentSpeed = speed;
    if (auto* effect = GetComponent<EffectControl>()) {
        effect->Reset();
        effect->Play();
    }
}

void ProjectileSingle::Update() {
    if (!hited && !complete) return;
    // Speed grows before the step: from 5 with an acceleration of 10, a first frame of 0.1 flies
    // at 6 and covers 0.6.
    currentSpeed += acceleration * Time::GetDeltaTime();
    const bool flies = Step(GetTargetPosition(), currentSpeed);
    transform->SetPositionAndRotation(position, rotation);
    if (flies) return;
    // Both callbacks are taken out first, so that one of them may call `Play` again without its
    // new order being wiped.
    const auto hit = std::exchange(hited, {}), end = std::exchange(complete, {});
    ShowHit();
    Raise(hit);
    Raise(end);
}

// Scripts show the effect, if there are any.
void ProjectileSingle::ShowHit() {
    if (!hitEffect) return;
    if (const auto* scripts = EventDispatcher::Instance()) {
        Debug::Guard(*this, "ShowHit", [&] {
            scripts->OnProjectileSingleEffect(hitEffect->GetComponent<EffectControl>(), position, rotation, hitEffectWithRotation,
                                              sourceScale, layer);
        });
    } else if (!GameRoot::Instance()) {
        // This needs both the dispatcher and the game root to be absent. With a root but no
        // dispatcher, nothing is shown.
        EffectControl::PlayPooled(EffectControl::Spawn(hitEffect.Get()), layer, [this](Transform& at) {
            at.SetPosition(position);
            if (hitEffectWithRotation) at.SetRotation(rotation);
            at.SetLocalScale(sourceScale);
        });
    }
}

ENGINE_DESCRIBE(ProjectileMulitiply) { type.Field("projectileObjects", &ProjectileMulitiply::projectileObjects); }

void ProjectileMulitiply::Play(const Vector3& scale, Transform* target, int onLayer, const Sys::Action<>& onHit,
                               const Sys::Action<>& onEnd) {
    // A refused order has its `onEnd` raised at once, but not its `onHit`; the running flight goes
    // on untouched.
    if (complete) return Raise(onEnd);
    hited = onHit;
    complete = onEnd;
    Aim(target);
    for (auto& object : projectileObjects) object.Play(scale, transform->GetPosition(), onLayer);
}

void ProjectileMulitiply::OnFrame() {
    if (!complete) return;
    const Vector3 aim = GetTargetPosition();
    bool isPlaying = false;
    for (auto& object : projectileObjects) {
        object.Step(aim);
        isPlaying |= object.IsPlaying();
        // The exchange lets `hited` go out once, for the first arrival. `complete` is still set
        // then, so an order from inside that callback is refused.
        if (!object.IsPlaying()) Raise(std::exchange(hited, {}));
    }
    if (!isPlaying) Raise(std::exchange(complete, {}));
}

void ProjectileMulitiply::OnDestroy() {
    for (auto& object : projectileObjects) object.Stop();
}

} // namespace Client
