/*
 * Steps towards a target that may itself move, at a speed that follows a curve over time, and adds
 * a leap in height on top of the plain path. Once a step would reach the target, the object takes
 * its position and reports this once.
 */
#include "world/actors/FollowTarget.h"

#include "engine/platform/Time.h"

#include <algorithm>

namespace Client {

ENGINE_DESCRIBE(FollowTarget) {
    type.Field("speedCurve", &FollowTarget::speedCurve)
        .Field("speed", &FollowTarget::speed)
        .Field("jumpCurve", &FollowTarget::jumpCurve)
        .Field("jumpHeight", &FollowTarget::jumpHeight);
}

void FollowTarget::Follow(Transform* newTarget, const Sys::Action<>& whenThere) {
    target = newTarget;
    complete = whenThere;
    time = 0;
    normalPosition = transform->GetPosition();
}

void FollowTarget::OnFrame() {
    if (!target) return;
    time += Time::GetDeltaTime();
    const Vector3 way = target->GetPosition() - transform->GetPosition();
    const Vector3 step = way.Normalized() * (speed * speedCurve.Evaluate(time) * Time::GetDeltaTime());
    constexpr float noWay = 1e-10f; // so short that it has no direction
    // Squares are compared to spare the roots. The lower limit makes an object that is already on
    // its target arrive even with a step of 0.
    if (way.SqrMagnitude() > std::max(step.SqrMagnitude(), noWay)) {
        normalPosition += step;
        return transform->SetPosition(normalPosition + Vector3::up * (jumpCurve.Evaluate(time) * jumpHeight));
    }
    transform->SetPosition(target->GetPosition());
    // Emptied before the call, so it fires once per order and a `Follow` inside it keeps its own
    // callback.
    if (const auto call = std::exchange(complete, nullptr)) call();
}

} // namespace Client
