/*
 * Flies a figure through a leap by setting the velocity of its body in each physics step.
 * `AddJumpForce` copies the curves and notes when they began; `OnPhysicsStep` then looks for a
 * landing, checks the ground, turns and moves the figure, and reports a change of phase. Once the
 * vertical curve has run out, scaled gravity takes over. The grid behind `FlightMap` decides where
 * borders stop the flight and which starting points are remembered as places to return to. The
 * body is fetched or added on first use and destroyed when the component is disabled.
 */
#include "world/actors/ActorQingGong.h"

#include "core/files/PathUtilities.h"
#include "core/scene/GameLayers.h"
#include "engine/animation/Animator.h"
#include "engine/object/maths/LayerMask.h"
#include "engine/physics/Physics.h"
#include "engine/physics/colliders/Collider.h"
#include "engine/physics/colliders/PhysicsMaterial.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "world/actors/MoveableObject.h"

namespace Client {

ENGINE_DESCRIBE(ActorQingGongObject) {
    type.Field("verticalCurve", &ActorQingGongObject::verticalCurve)
        .Field("horizonCurve", &ActorQingGongObject::horizonCurve)
        .Field("enableVerticalCurve", &ActorQingGongObject::enableVerticalCurve)
        .Field("enableHorizonCurve", &ActorQingGongObject::enableHorizonCurve);
}

// Takes the last key for the latest one. An empty curve ends at 0.
static float GetEnd(const AnimationCurve& curve) { return curve.keys.empty() ? 0 : curve.keys.back().time; }

float ActorQingGongObject::GetTime() const {
    return std::max(enableVerticalCurve ? GetEnd(verticalCurve) : 0, enableHorizonCurve ? GetEnd(horizonCurve) : 0);
}

// The map.

template <class F> static bool Ask(const Vector3& position, F&& question) {
    // Width and height are those of one cell, not of the map: with an origin of 10 and a width of
    // 2, an x of 14 lies in column (14 - 10) / 2 = 2. Rows run along z.
    const auto& [originX, originY, width, height] = MoveableObject::logicMap;
    const GridFindWay* grid = FlightMap::gridFindWay.Get();
    return grid && question(*grid, Maths::ToInt((position.x - static_cast<float>(originX)) / static_cast<float>(width)),
                            Maths::ToInt((position.z - static_cast<float>(originY)) / static_cast<float>(height)));
}

bool FlightMap::IsValidArea(const Vector3& position) {
    return Ask(position, [](const GridFindWay& grid, int x, int y) { return !grid.IsBlock(x, y); });
}
bool FlightMap::IsBorder(const Vector3& position) {
    return Ask(position, [](const GridFindWay& grid, int x, int y) { return grid.IsBorder(x, y); });
}
bool FlightMap::IsTunnelArea(const Vector3& position) {
    return Ask(position, [](const GridFindWay& grid, int x, int y) { return grid.IsTunnelArea(x, y); });
}

// The leap.

ENGINE_DESCRIBE(ActorQingGong) {
    type.Field("forwardSpeed", &ActorQingGong::forwardSpeed)
        .Field("m_GravityMultiplier", &ActorQingGong::gravityMultiplier)
        .Field("turnSpeed", &ActorQingGong::turnSpeed)
        .Field("drag", &ActorQingGong::drag)
        .Field("autoJump", &ActorQingGong::autoJump);
}

void ActorQingGong::OnCreate() {
    Debug::LogError("ActorQingGong has been obsoleted at sceneObject " + PathUtilities::GetHierarchyName(*transform) + "!");
}

// Also clears `autoJump`, so callers have to set it after the component is enabled.
void ActorQingGong::OnEnable() {
    curState = QingGongState::None;
    downTimer = stuckTimer = lastFallingSpeed = 0;
    isForceLand = readyToGround = autoJump = false;
    inputDir = {};
    // Taken without asking the grid, so that there is a place to return to before the first leap.
    lastValidPos = transform->GetPosition();
    if (auto* animator = GetComponent<Animator>()) animator->cullingMode = AnimatorCullingMode::AlwaysAnimate;
}

void ActorQingGong::OnDisable() {
    if (body) Destroy(body.Get());
}

Rigidbody& ActorQingGong::GetBody() {
    if (body) return *body;
    body = sceneObject->GetOrAddComponent<Rigidbody>();
    body->freezeRotation = body->interpolate = true;
    // `OnPhysicsStep` adds gravity itself, scaled and only while no vertical curve runs. The
    // engine's own would come on top.
    body->useGravity = false;
    body->drag = drag;
    if (auto* collider = GetComponentInChildren<Collider>()) {
        const Ref<PhysicsMaterial> smooth = ScriptableObject::CreateInstance<PhysicsMaterial>();
        smooth->dynamicFriction = smooth->staticFriction = smooth->bounciness = 0;
        // Multiplied by zero, the friction of the other surface drops out as well: 0 * 0.6 = 0.
        // The figure then slides along walls instead of sticking to them.
        smooth->frictionCombine = smooth->bounceCombine = PhysicsMaterialCombine::Multiply;
        collider->SetMaterial(smooth.Get());
    }
    return *body;
}

// Kept as well as applied, because the body may not exist yet.
void ActorQingGong::SetDrag(float value) {
    drag = value;
    if (body) body->drag = value;
}

void ActorQingGong::Report(QingGongState state) const {
    if (stateCallBack) stateCallBack(state);
}

void ActorQingGong::AddJumpForce(const ActorQingGongObject& leap, float progress) {
    // The leap works on its own copies, so clearing a curve at its end leaves the shared asset
    // alone.
    verticalCurve = leap.enableVerticalCurve ? Curve(leap.verticalCurve) : std::nullopt;
    horizonCurve = leap.enableHorizonCurve ? Curve(leap.horizonCurve) : std::nullopt;
    // A leap with its own forward speed begins straight ahead, without the steering from before.
    // `AdjustMoveMent` can still turn it afterwards.
    if (horizonCurve) inputDir = {};
    stuckTimer = lastFallingSpeed = 0;
    readyToGround = false;
    // Moves the start into the past: with a leap of 2 seconds and a progress of 0.25, the curves
    // begin at 0.5 seconds.
    timer = Time::GetFixedTime() - leap.GetTime() * progress;
    // Without this, a leap begun while the figure still rises would not report `Up` again.
    curState = QingGongState::None;
    if (const Vector3 position = transform->GetPosition(); FlightMap::CanReturnTo(position)) lastValidPos = position;
}

void ActorQingGong::AdjustMoveMent(float fx, float fy) {
    // Keeps diagonals from being stronger: (1, 1) becomes about (0.71, 0.71). The direction is in
    // world space; `Turn` converts it.
    if (!isForceLand) inputDir = Maths::ClampMagnitude(Vector3{fx, 0, fy}, 1);
}

// The vertical curve and the vertical speed go on, so the figure still finishes its rise or fall.
void ActorQingGong::StopForwardMove() {
    horizonCurve.reset();
    forwardSpeed = 0;
    if (body) body->SetVelocity({0, body->GetVelocity().y, 0});
}

void ActorQingGong::ForceLanding() {
    // Further calls do nothing until `OnEnable` clears the flag. While it is set, steering and
    // forward movement are off and gravity is four times as strong.
    if (std::exchange(isForceLand, true)) return;
    horizonCurve.reset();
    verticalCurve.reset();
    Rigidbody& self = GetBody();
    // Falls at 10 at least: a speed of 4 or -3 becomes -10, while -15 stays.
    self.SetVelocity({0, std::min(self.GetVelocity().y, -10.0f), 0});
}

void ActorQingGong::StopQinggong() {
    horizonCurve.reset();
    verticalCurve.reset();
    isGrounded = true;
    curState = QingGongState::None;
    if (body) body->SetVelocity({});
    transform->SetPosition(lastValidPos);
    Report(QingGongState::Stop);
}

void ActorQingGong::OnPhysicsStep() {
    Rigidbody& self = GetBody();
    const auto step = static_cast<float>(Time::fixedDeltaTime);
    const Vector3 position = self.GetPosition();
    Vector3 velocity = self.GetVelocity();
    // The timer advances only if the tests before it hold, so a running curve or a vertical speed
    // of 0.5 or more pauses it. The time adds up until the next leap; at steps of 0.02 it takes
    // about 50 of them.
    if (!IsRunning() && std::abs(velocity.y) < 0.5f && (stuckTimer += step) >= 1) return Land();
    if (curState == QingGongState::Down && !IsFalling(position, velocity.y)) return Land();
    // Has to come before the next test, because it clears `isGrounded` once the ground is out of
    // reach.
    CheckGround(position);
    if (isGrounded && !IsRunning()) return;

    if (!verticalCurve) self.AddForce(Physics::gravity * (gravityMultiplier * (isForceLand ? 4.0f : 1.0f)));
    if (!isForceLand) {
        Turn(self);
        MoveForward(velocity, position, self.GetRotation() * Vector3::forward);
    }
    // Set after `MoveForward`, which decides only the speeds along x and z.
    if (verticalCurve) velocity.y = Evaluate(verticalCurve);
    self.SetVelocity(velocity);
    // A vertical speed of exactly 0 keeps the current state, so the top of a leap reports nothing
    // by itself.
    const QingGongState state = velocity.y > 0 ? QingGongState::Up : velocity.y < 0 ? QingGongState::Down : curState;
    // The new state is stored before the callback runs, so a leap that the callback starts is not
    // overwritten afterwards.
    if (std::exchange(curState, state) == state) return;
    if (state == QingGongState::Down) downTimer = 0;
    Report(state);
}

// A fall ends when something slows it, or after 3 seconds without ground below.
bool ActorQingGong::IsFalling(const Vector3& position, float speed) {
    // Speeds are negative here, so a greater one means a slower fall: after -5, a speed of -4.8
    // ends it, while -5 again does not.
    if (speed > lastFallingSpeed) return false;
    lastFallingSpeed = speed;
    RaycastHit hit;
    if (!Physics::Raycast({position + Vector3::down * 2, Vector3::down}, hit, {1000}))
        downTimer += static_cast<float>(Time::fixedDeltaTime);
    if (downTimer <= 3) return true;
    // The figure is put back first, and the caller then lands it there.
    transform->SetPosition(lastValidPos);
    return false;
}

void ActorQingGong::Land() {
    isGrounded = true;
    Rigidbody& self = GetBody();
    self.SetVelocity({self.GetVelocity().x, 0, self.GetVelocity().z}); // no bouncing back
    // Listeners hear of the approach before the landing, even if `CheckGround` never reported it.
    if (!std::exchange(readyToGround, true)) Report(QingGongState::ReadyToGround);
    Report(QingGongState::OnGround);
}

void ActorQingGong::CheckGround(const Vector3& position) {
    RaycastHit hit;
    // The ray starts 0.1 above the figure, so that ground level with it is still hit. It reaches
    // 2.9 below the position until the approach is reported and 0.2 after that. A rising figure
    // counts as away from the ground without a ray.
    const bool isNear =
        curState != QingGongState::Up && Physics::Raycast({position + Vector3::up * 0.1f, Vector3::down}, hit,
                                                          {readyToGround ? 0.3f : 3, LayerMask::Bit(GameLayers::Clickable)});
    // Ground in reach does not set `isGrounded`; that is left to `Land` and `StopQinggong`. While
    // the vertical curve runs, the approach is not reported either.
    if (!isNear)
        isGrounded = false;
    else if (!verticalCurve && !std::exchange(readyToGround, true))
        Report(QingGongState::ReadyToGround);
}

void ActorQingGong::Turn(Rigidbody& self) const {
    if (inputDir.SqrMagnitude() <= 0.01f) return;
    // Seen from the figure, forward is z and right is x, so the angle below is 0 straight ahead
    // and positive to the right.
    const Vector3 seen = self.GetRotation().Inverse() * inputDir;
    // The angle is in radians and scales the turn, which therefore slows down near its goal. With
    // a step of 0.02 and a speed of 1000, a direction 90 degrees to the right gives 20 * 1.57,
    // about 31 degrees in this step.
    const float degrees = static_cast<float>(Time::fixedDeltaTime) * turnSpeed * std::atan2(seen.x, seen.z);
    self.SetRotation(self.GetRotation() * Quaternion::Euler(0, degrees, 0));
}

// Needs a curve that is set. The step that reaches the end still gets the speed of the last key;
// the curve is cleared after that, which is how `IsRunning` turns false.
float ActorQingGong::Evaluate(Curve& curve) const {
    const float time = Time::GetFixedTime() - timer, end = GetEnd(*curve), speed = curve->Evaluate(std::min(time, end));
    if (time >= end) curve.reset();
    return speed;
}

void ActorQingGong::MoveForward(Vector3& velocity, const Vector3& position, const Vector3& forward) {
    const auto go = [&](float speed) { velocity = {forward.x * speed, velocity.y, forward.z * speed}; };
    const bool isFalling = curState == QingGongState::Down;
    if (isFalling) go(forwardSpeed);
    const Vector3 step = velocity * static_cast<float>(Time::fixedDeltaTime), way = velocity.Normalized();
    // The place where the figure is now is tested first, so standing on a border is enough to stop
    // it. Only x and z are stopped; it goes on rising or falling.
    for (float distance = 0; !autoJump && distance <= step.SqrMagnitude(); distance += 0.5f)
        if (FlightMap::IsBorder(position + way * distance)) return go(0);
    if (!isFalling && horizonCurve) go(Evaluate(horizonCurve));
    // With `autoJump`, flight over blocked cells goes on, as does flight from one free cell to
    // another. Only the step that would leave a free cell for a blocked one ends the forward
    // movement. Without a grid this is not reached.
    if (!autoJump || !FlightMap::IsValidArea(position) || FlightMap::IsValidArea(position + step)) return;
    StopForwardMove();
    go(0);
    // From the next step on, borders stop the figure again.
    autoJump = false;
}

} // namespace Client
