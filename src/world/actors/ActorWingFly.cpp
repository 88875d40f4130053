/*
 * Flies an actor by orders: the public methods only set flags, ramps and targets, and `OnFrame`
 * turns these into motion in four steps, timers first, then moving, turning and falling.
 * `isGrounded` switches all of that off, so nothing moves until `EnterWingFly` clears it.
 * `ForceLanding` starts the way down, during which steering is ignored, and `Land` or
 * `StopWingFly` ends the flight. Each change of state goes through `Report` to the one callback,
 * which may give new orders at once.
 */
#include "world/actors/ActorWingFly.h"

#include "core/files/PathUtilities.h"
#include "core/scene/GameLayers.h"
#include "engine/animation/Animator.h"
#include "engine/object/maths/LayerMask.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "world/actors/ActorQingGong.h"

namespace Client {

// The four methods are listed beside the tuning values because events of clips call them by name.
ENGINE_DESCRIBE(ActorWingFly) {
    type.Field("gravity", &ActorWingFly::gravity)
        .Field("horSpeed", &ActorWingFly::horSpeed)
        .Field("verSpeed", &ActorWingFly::verSpeed)
        .Field("accelSpeed", &ActorWingFly::accelSpeed)
        .Field("rotateSpeed", &ActorWingFly::rotateSpeed)
        .Field("accelRotateSpeed", &ActorWingFly::accelRotateSpeed)
        .Field("minAbBoxPos", &ActorWingFly::minAbBoxPos)
        .Field("maxAbBoxPos", &ActorWingFly::maxAbBoxPos)
        .Method("OnHorizonWingFlyBegin", &ActorWingFly::OnHorizonWingFlyBegin)
        .Method("OnHorizonWingFlyEnd", &ActorWingFly::OnHorizonWingFlyEnd)
        .Method("OnVerticalWingFlyBegin", &ActorWingFly::OnVerticalWingFlyBegin)
        .Method("OnVerticalWingFlyEnd", &ActorWingFly::OnVerticalWingFlyEnd);
}

// Logs the object that still carries this component, but doesn't disable it: flying works as
// before.
void ActorWingFly::OnCreate() {
    Debug::LogError("ActorWingFly has been obsoleted at sceneObject " + PathUtilities::GetHierarchyName(*transform) + "!");
}

// Leaves `isGrounded` alone, so enabling by itself doesn't start a flight. The place at this
// moment becomes the first one to return to.
void ActorWingFly::OnEnable() {
    curState = WingFlyState::None;
    gravityTime = downTimer = horizonTime = verticalTime = accelTime = 0;
    isForceLand = readyToGround = isAcceling = horizonFlying = verticalFlying = isRotating = false;
    lastValidPos = transform->GetPosition();
    // A culled animator could skip clips, and with them the events that begin and end flying.
    if (auto* animator = GetComponent<Animator>()) animator->cullingMode = AnimatorCullingMode::AlwaysAnimate;
}

// The state is stored before the call, so if the callback gives an order that reports again, the
// newer state is the one that remains.
void ActorWingFly::Report(WingFlyState state) {
    curState = state;
    if (stateCallBack) stateCallBack(static_cast<int>(state));
}

// Orders.

void ActorWingFly::Blend(float from, float to) {
    firstSpeed = from;
    lastSpeed = to;
}

void ActorWingFly::EnterWingFly() {
    // A place that can't be returned to leaves the older one in force, as `StopWingFly` and a
    // failed landing put the actor there.
    if (const Vector3 position = transform->GetPosition(); FlightMap::CanReturnTo(position)) lastValidPos = position;
    gravityTime = downTimer = 0;
    nowRotateSpeed = rotateSpeed;
    isForceLand = isGrounded = readyToGround = false;
    Report(WingFlyState::None);
}

void ActorWingFly::OnHorizonWingFlyBegin() {
    if (isForceLand) return;
    horizonFlying = true;
    nowRotateSpeed = rotateSpeed;
    Blend(0, horSpeed);
}

void ActorWingFly::OnHorizonWingFlyEnd() {
    isAcceling = false;
    nowRotateSpeed = rotateSpeed;
    EndFlying();
}

// The timer now runs back from 1 to 0, so the present speed belongs at the upper end. From a full
// ramp at speed 8, half a second later `Move` gets 4, and then 0.
void ActorWingFly::EndFlying() {
    horizonFlying = false;
    Blend(0, speed);
}

void ActorWingFly::OnVerticalWingFlyBegin(float y) {
    if (isForceLand) return;
    verticalFlying = true;
    verticalDir = y;
}

void ActorWingFly::OnVerticalWingFlyEnd(float) { verticalFlying = false; }

void ActorWingFly::AdjustWingFly(float fx, float fy) {
    if (isForceLand) return;
    if (fx == 0 && fy == 0) return EndFlying();
    // Restarts the ramp only when flying begins. Later calls just change the direction, or
    // steering each frame would hold the timer near 0 and the speed near its start.
    if (!std::exchange(horizonFlying, true)) {
        horizonTime = 0;
        Blend(speed, isAcceling ? accelSpeed : horSpeed);
    }
    rotateTarget = Quaternion::LookRotation({fx, 0, fy});
    isRotating = true;
}

void ActorWingFly::AccelWingFly(float time) {
    // A second call during the boost is ignored and doesn't prolong it.
    if (std::exchange(isAcceling, true)) return;
    accelTime = time;
    horizonTime = 0;
    Blend(speed, accelSpeed);
    nowRotateSpeed = accelRotateSpeed;
    Report(WingFlyState::Accel);
}

void ActorWingFly::ForceLanding() {
    // Set first and kept until `EnterWingFly` or `OnEnable`, so a landing is ordered once and
    // steering can't cancel it. The horizontal speed still fades out while the actor falls.
    if (std::exchange(isForceLand, true)) return;
    verticalFlying = false;
    OnHorizonWingFlyEnd();
    Report(WingFlyState::Down);
}

void ActorWingFly::StopWingFly() {
    isGrounded = true;
    transform->SetPosition(lastValidPos);
    Report(WingFlyState::Stop);
}

// The flight itself.

void ActorWingFly::OnFrame() {
    const float seconds = Time::GetDeltaTime();
    // The flag is read again before each step, since a callback in `Control` may stop the flight,
    // and the steps after it would move the actor away from where it was put.
    for (const auto step : {&ActorWingFly::Control, &ActorWingFly::Move, &ActorWingFly::Turn, &ActorWingFly::Fall})
        if (!isGrounded) (this->*step)(seconds);
}

void ActorWingFly::Control(float seconds) {
    // Counts up to about 1 while flying and back to about 0 afterwards. The last step may
    // overshoot: 0.98 plus 0.05 gives 1.03, which then stays.
    const auto count = [&](bool isFlying, float& time) {
        if (isFlying ? time < 1 : time > 0) time += isFlying ? seconds : -seconds;
    };
    count(horizonFlying, horizonTime);
    count(verticalFlying, verticalTime);
    if (isForceLand) gravityTime += seconds;
    // The boost's time runs down only while it is on. When it is used up, a new ramp leads from
    // the present speed to the normal one, without a jump.
    if (!isAcceling || (accelTime -= seconds) > 0) return;
    isAcceling = false;
    horizonTime = 0;
    Blend(speed, horSpeed);
    nowRotateSpeed = rotateSpeed;
    Report(WingFlyState::None);
}

void ActorWingFly::Move(float seconds) {
    if (horizonTime <= 0 && verticalTime <= 0) return;
    speed = Maths::Lerp(firstSpeed, lastSpeed, horizonTime);
    const Vector3 position = transform->GetPosition();
    Vector3 way = transform->GetForward() * (seconds * speed);
    // Replaces the height that the forward direction brought along, so a tilted actor climbs or
    // sinks only by its vertical order.
    way.y = verticalDir * seconds * verSpeed * Maths::Clamp01(verticalTime);
    // Stops a step that leads further out, but lets one back in. With a maximum of 10, an actor at
    // 10.2 can't move by 0.5 but can by -0.5. The place before the step is tested, so the box can
    // be left by one step.
    const auto stayInside = [](float at, float step, float min, float max) {
        return (at < min && step < 0) || (at > max && step > 0) ? 0 : step;
    };
    Vector3 next = position + Vector3::Each(stayInside, position, way, minAbBoxPos, maxAbBoxPos);
    RaycastHit hit;
    // The ray begins 2 above the new place and ends 2 below it. Ground can only lift the actor,
    // never pull it down.
    if (Physics::Raycast({next + Vector3::up * 2, Vector3::down}, hit, {4, LayerMask::Bit(GameLayers::Walkable)}))
        next.y = std::max(next.y, hit.point.y);
    transform->SetPosition(next);
}

void ActorWingFly::Turn(float seconds) {
    if (!isRotating || isForceLand) return;
    const Quaternion next = Maths::Slerp(transform->GetRotation(), rotateTarget, seconds * nowRotateSpeed);
    // Each frame covers a share of the angle that is left, which alone would hardly ever reach the
    // target, so the last hundredth is skipped.
    isRotating = Maths::Angle(next, rotateTarget) > 0.01f;
    transform->SetRotation(isRotating ? next : rotateTarget);
}

void ActorWingFly::Fall(float seconds) {
    if (!isForceLand) return;
    // The speed grows with the time since landing was ordered. With gravity -10, after 0.5
    // seconds, a frame of 0.02 seconds falls by 0.1.
    const float fall = gravity * gravityTime * seconds;
    transform->Translate({0, fall, 0}, Space::World);
    const Vector3 position = transform->GetPosition();
    const auto hasGround = [&](float above, float reach, int mask) { // seen from before the fall, or slow frames would lead through it
        RaycastHit hit;
        return Physics::Raycast({position + Vector3::up * (above - fall), Vector3::down}, hit, {reach - fall, mask});
    };
    // Ground counts from 2 above the place before the fall to 1 below the present one.
    if (hasGround(2, 3, LayerMask::Bit(GameLayers::Clickable))) return Land();
    if (curState != WingFlyState::Down) return;
    // Adds up the time over places with nothing within 1000 below. After more than 3 such seconds,
    // or beneath the box, the actor is put back at its last valid place and counts as landed.
    if (!hasGround(2, 1000, -1)) downTimer += seconds;
    if (downTimer <= 3 && position.y >= minAbBoxPos.y) return;
    transform->SetPosition(lastValidPos);
    Land();
}

// Both states come within one frame, `ReadyToGround` before `OnGround`. Setting `isGrounded` ends
// the frame's work from here on.
void ActorWingFly::Land() {
    isGrounded = true;
    if (!std::exchange(readyToGround, true)) Report(WingFlyState::ReadyToGround);
    Report(WingFlyState::OnGround);
}

} // namespace Client
