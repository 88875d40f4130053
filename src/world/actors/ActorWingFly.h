#pragma once

#include "engine/object/Actions.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Flies where players steer, within a box and never below the ground, until it is ordered to land. Only old figures use it.
class ActorWingFly final : public ScriptBehaviour {
    ENGINE_TYPE(ActorWingFly, ScriptBehaviour)

public:
    enum class WingFlyState { None = 0, Up = 1, Down = 2, ReadyToGround = 3, OnGround = 4, Stop = 5, Accel = 6 };

    void SetStateChangeCallBack(const Sys::Action<int>& callback) { stateCallBack = callback; }
    void EnterWingFly();
    void AdjustWingFly(float fx, float fy); // where to; zero: nowhere
    void AccelWingFly(float time);          // seconds
    void ForceLanding();
    void StopWingFly(); // back to where it can stand

    // Events of clips call these, too.
    void OnHorizonWingFlyBegin();
    void OnHorizonWingFlyEnd();
    void OnVerticalWingFlyBegin(float y); // up or down
    void OnVerticalWingFlyEnd(float y);

private:
    // Authored.
    float gravity = -10;
    float horSpeed = 0, verSpeed = 0, accelSpeed = 0;
    float rotateSpeed = 0, accelRotateSpeed = 0; // the share of the way that it turns in a second
    Vector3 minAbBoxPos, maxAbBoxPos;

    WingFlyState curState = WingFlyState::None;
    Sys::Action<int> stateCallBack;
    bool isGrounded = true, isForceLand = false, readyToGround = false;
    Vector3 lastValidPos;
    float gravityTime = 0, downTimer = 0;

    bool isAcceling = false;
    float accelTime = 0;
    // Both ways of flying begin and end within a second.
    bool horizonFlying = false, verticalFlying = false;
    float horizonTime = 0, verticalTime = 0;
    float speed = 0, firstSpeed = 0, lastSpeed = 0; // the present one lies between the others, as far as `horizonTime` says
    float verticalDir = 0;

    bool isRotating = false;
    Quaternion rotateTarget;
    float nowRotateSpeed = 0;

    void Report(WingFlyState state);
    void Blend(float from, float to);
    void EndFlying();
    void Control(float seconds);
    void Move(float seconds);
    void Turn(float seconds);
    void Fall(float seconds);
    void Land();

    void OnCreate() override;
    void OnEnable() override;
    void OnFrame() override;
};
ENGINE_ENUM(ActorWingFly::WingFlyState, None, Up, Down, ReadyToGround, OnGround, Stop, Accel)

} // namespace Client
