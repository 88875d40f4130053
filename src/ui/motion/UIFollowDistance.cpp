/*
 * Scales an object between 0 and 1 by the distance of its target from the main camera and sorts
 * its canvas by that scale. The late frame counts down to a look, which calls `Resize` if the
 * target or the camera has moved. The size found is either applied at once or left to the timer,
 * which brings the scale nearer in each late frame. The static count of enabled objects spreads
 * their looks over the frames.
 */
#include "ui/motion/UIFollowDistance.h"

#include "engine/platform/Time.h"

namespace Client {

ENGINE_DESCRIBE(UIFollowDistanceAnimationCurve) { type.Field("curve", &UIFollowDistanceAnimationCurve::curve); }

ENGINE_DESCRIBE(UIFollowDistance) {
    type.Field("targetTransform", &UIFollowDistance::targetTransform)
        .Field("minDistance", &UIFollowDistance::minDistance)
        .Field("maxDistance", &UIFollowDistance::maxDistance)
        .Field("animationCurve", &UIFollowDistance::animationCurve)
        .Field("fadeTime", &UIFollowDistance::fadeTime);
}

static constexpr float ordersPerScale = 1000;

void UIFollowDistance::OnEnable() {
    // Three that are enabled in turn start at 1, 2 and 3, so they look in different frames.
    updateNumber = ++totalCount;
    // A camera's forward is never the zero vector, so the first look after this finds a change.
    lastTarget = lastCamera = lastView = {};
}

void UIFollowDistance::OnDisable() {
    --totalCount;
    timer = -1;
}

void UIFollowDistance::OnStart() {
    canvas = GetComponent<Canvas>();
    const Transform* parent = transform->GetParent();
    const Canvas* above = parent ? parent->GetComponent<Canvas>() : nullptr;
    if (above) sortingOrderBegin = above->sortingOrder;
}

void UIFollowDistance::SetTargetTransform(Transform* target) {
    targetTransform = target;
    if (!target) return;
    lastTarget = target->GetPosition();
    Resize(true);
}

void UIFollowDistance::SetDistance(float& distance, float value) {
    if (std::exchange(distance, value) != value) Resize(false);
}

void UIFollowDistance::OnLateFrame() {
    if (--updateNumber <= 0) {
        Look();
        updateNumber = totalCount;
    }
    if (timer <= 0) return;
    timer -= Time::GetDeltaTime();
    // Each step starts from the scale already reached: with fadeTime 0.5 and frames of 0.1 seconds
    // it covers 0.2 of the rest, then 0.4 of what remains. `size` may change meanwhile.
    transform->SetLocalScale(Maths::Lerp(transform->GetLocalScale(), Vector3{size, size, size}, 1 - timer / fadeTime));
}

void UIFollowDistance::Look() {
    const Camera* camera = Camera::Main();
    if (!targetTransform || !camera) return Apply(size = 1);
    const Vector3 target = targetTransform->GetPosition(), eye = camera->transform->GetPosition(), view = camera->transform->GetForward();
    if (target == lastTarget && eye == lastCamera && view == lastView) return;
    lastTarget = target, lastCamera = eye, lastView = view;
    Resize(false);
}

void UIFollowDistance::Resize(bool isImmediate) {
    const Camera* camera = Camera::Main();
    if (!targetTransform || !camera) return;
    const Vector3 way = targetTransform->GetPosition() - camera->transform->GetPosition();
    const float distance = way.Magnitude(), former = size;
    if (Maths::Dot(way, camera->transform->GetForward()) < 0 || distance > maxDistance)
        Apply(size = 0);
    else if (distance <= minDistance)
        Apply(size = 1);
    else {
        // With limits 5 and 25, a target at 10 has share 0.25 and, without a curve, size 0.75. The
        // divisor is above zero, as distance is above minDistance but not above maxDistance here.
        const float share = (distance - minDistance) / (maxDistance - minDistance);
        size = Maths::Clamp01(animationCurve ? animationCurve->curve.Evaluate(share) : 1 - share);
        if (isImmediate || former == 0 || fadeTime <= 0)
            Apply(size);
        else if (timer <= 0)
            timer = fadeTime;
    }
    const float scale = transform->GetLocalScale().x;
    // A change below 0.001 would move the order by less than one. On a base of 10, scale 0.5 gives
    // order 510.
    if (!canvas || std::abs(scale - lastScale) < 1 / ordersPerScale) return;
    canvas->SetOverrideSorting(true);
    canvas->sortingOrder = sortingOrderBegin + static_cast<int>(scale * ordersPerScale);
    lastScale = scale;
}

void UIFollowDistance::Apply(float scale) {
    transform->SetLocalScale({scale, scale, scale});
    timer = -1;
}

} // namespace Client
