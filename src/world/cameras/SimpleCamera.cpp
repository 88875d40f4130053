/*
 * Places a camera on a sphere round its target. Drags, pinches and ChangeAngle set the wanted
 * Angle and distance; OnLateFrame moves oldAngle and oldDistance towards them, and
 * SetCameraPosition places the transform from those shown values. Gestures are heard from OnCreate
 * to OnDestroy, so drags made while StopCameraUpdate is set show as a glide afterwards.
 */
#include "world/cameras/SimpleCamera.h"

#include "engine/gestures/GestureInput.h"
#include "engine/scene/Accepts.h"
#include "world/cameras/Orbit.h"

namespace Client {

using Touch::Gesture;
using Touch::GestureInput;

ENGINE_DESCRIBE(SimpleCamera) {
    type.Field("MinAngle", &SimpleCamera::minAngle)
        .Field("MaxAngle", &SimpleCamera::maxAngle)
        .Field("MinDistance", &SimpleCamera::MinDistance)
        .Field("MaxDistance", &SimpleCamera::MaxDistance)
        .Field("AngleXSpeed", &SimpleCamera::angleXSpeed)
        .Field("AngleYSpeed", &SimpleCamera::angleYSpeed)
        .Field("RotationSensitivity", &SimpleCamera::rotationSensitivity)
        .Field("DistanceSensitivity", &SimpleCamera::distanceSensitivity)
        .Field("MaxTargetBias", &SimpleCamera::maxTargetBias)
        .Field("TargetBias", &SimpleCamera::targetBias)
        .Field("TargetBiasLeap", &SimpleCamera::targetBiasLeap)
        .Field("Target", &SimpleCamera::Target)
        .Field("TargetOffset", &SimpleCamera::TargetOffset)
        .Field("_distance", &SimpleCamera::distance)
        .Field("Angle", &SimpleCamera::Angle);
}

static SimpleCamera& From(Sys::Object& object) { return static_cast<SimpleCamera&>(object); }
static void Swipe(Sys::Object& camera, Gesture* gesture) {
    From(camera).OnDrag(std::clamp(gesture->swipeVector.x, -20.0f, 20.0f), gesture->swipeVector.y);
}
static void Pinch(Sys::Object& camera, Gesture* gesture) { From(camera).Pinch(gesture->deltaPinch); }

void SimpleCamera::OnCreate() {
    oldDistance = distance;
    oldAngle = Angle;
    GestureInput::On_Swipe += {this, &Swipe};
    GestureInput::On_Pinch += {this, &Client::Pinch};
}

void SimpleCamera::OnDestroy() {
    GestureInput::On_Swipe -= {this, &Swipe};
    GestureInput::On_Pinch -= {this, &Client::Pinch};
}

void SimpleCamera::OnStart() {
    if (Target) SetCameraPosition();
}

void SimpleCamera::OnDrag(float x, float y) {
    // Only drags steeper than 45 degrees change the pitch; x == 0 is tested first, as it would
    // divide by zero.
    if (x == 0 || std::abs(y / x) > 1) {
        if (y > 0 && Angle.x <= minAngle) { // on the ground it closes up instead
            // Remembers the distance once, so that dragging back restores it before the pitch
            // rises. From 10, y = 10 closes up to 9.4; then y = -15 would give 10.3, which Pinch
            // cuts to 10, clearing touchGroundDis.
            if (touchGroundDis <= 0) touchGroundDis = std::min(distance, MaxDistance);
            Pinch(2 * y);
        } else if (y <= 0 && touchGroundDis > distance) {
            Pinch(2 * y);
        } else {
            Angle.x = ClampPitch(Angle.x - angleXSpeed * y);
        }
    }
    Angle.y += angleYSpeed * x;
}

void SimpleCamera::Pinch(float delta) {
    if (StopCameraUpdate || (delta >= 0 && distance <= MinDistance) || !Accepts(*transform, delta * delta)) return;
    distance = std::clamp(distance - 0.03f * delta, MinDistance, std::max(MinDistance, MaxDistance));
    if (touchGroundDis > 0 && distance >= touchGroundDis) distance = std::exchange(touchGroundDis, 0.0f);
    oldDistance = distance;
}

void SimpleCamera::ChangeAngle(const Vector2& newAngle) {
    // A pitch of 350 is wrapped to -10 and then held at minAngle; unwrapped it would end at
    // maxAngle.
    Angle = {ClampPitch(Orbit::WrapPitch(newAngle.x)), std::fmod(newAngle.y, 360.0f)};
}

void SimpleCamera::MoveToTarget() {
    if (!Target) return;
    oldDistance = distance;
    if (Orbit::IsSound({Angle.x, Angle.y})) oldAngle = Angle;
}

void SimpleCamera::SetCameraPosition() {
    // By default the lag is at most 1 at a distance of 5, and 2 from 10 on.
    Orbit::Follow(lastFocusPos, Target->GetPosition(), targetBiasLeap, std::min(targetBias * oldDistance, maxTargetBias));
    const Quaternion rotation = Quaternion::Euler(oldAngle.x, oldAngle.y, 0);
    transform->SetPositionAndRotation(lastFocusPos + TargetOffset + rotation * Vector3::back * oldDistance, rotation);
}

void SimpleCamera::OnLateFrame() {
    if (StopCameraUpdate || !Target) return;
    // An endless or undefined angle would spoil oldAngle for good, so the shown one replaces it.
    if (!Orbit::IsSound({Angle.x, Angle.y})) Angle = oldAngle;
    // From a yaw of 350 to 10 the goal is 370, so that it turns by 20 degrees, not back by 340.
    const Vector2 goal = {Angle.x, Orbit::FixTargetAngle(oldAngle.y, Angle.y)};
    oldAngle = Maths::Lerp(oldAngle, goal, Orbit::Share(rotationSensitivity));
    oldDistance = Maths::Lerp(oldDistance, distance, Orbit::Share(distanceSensitivity));
    SetCameraPosition();
}

} // namespace Client
