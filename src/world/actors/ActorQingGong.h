#pragma once

#include "engine/object/Actions.h"
#include "engine/object/maths/AnimationCurve.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/scene/ScriptableObject.h"
#include "world/navigation/GridFindWay.h"

#include <optional>

namespace Client {

enum class QingGongState { None = 0, Up = 1, Down = 2, ReadyToGround = 3, OnGround = 4, Stop = 5 };
ENGINE_ENUM(QingGongState, None, Up, Down, ReadyToGround, OnGround, Stop)

// The speeds of a leap, upward and forward, over its seconds.
class ActorQingGongObject final : public ScriptableObject {
    ENGINE_TYPE(ActorQingGongObject, ScriptableObject)

public:
    AnimationCurve verticalCurve, horizonCurve;
    bool enableVerticalCurve = false, enableHorizonCurve = false;

    float GetTime() const; // of the longer one
};

// Answers what lies below flying actors. Without a grid every answer is false.
struct FlightMap {
    static inline Ref<GridFindWay> gridFindWay; // in cells of `MoveableObject::logicMap`

    static bool IsValidArea(const Vector3& position);
    static bool IsBorder(const Vector3& position);
    static bool IsTunnelArea(const Vector3& position);
    static bool CanReturnTo(const Vector3& position) { return !gridFindWay || IsValidArea(position); }
};

// Lets a figure leap: curves drive its body, then it falls, and a callback reports each phase. Only old figures use it; others have a
// `MoveableObject`.
class ActorQingGong final : public ScriptBehaviour {
    ENGINE_TYPE(ActorQingGong, ScriptBehaviour)

public:
    bool autoJump = false; // jumps on across a border, which otherwise stops it

    void SetStateChangeCallBack(const Sys::Action<QingGongState>& callback) { stateCallBack = callback; }
    void AddJumpForce(const ActorQingGongObject& leap, float progress = 0); // 1: at its end
    void AdjustMoveMent(float fx, float fy);                                // where players steer
    void StopForwardMove();
    void ForceLanding();
    void StopQinggong(); // back to where it can stand
    void SetDrag(float value);

private:
    using Curve = std::optional<AnimationCurve>;

    // Authored.
    float forwardSpeed = 0; // while it falls
    float gravityMultiplier = 1;
    float turnSpeed = 1000;
    float drag = 0;

    QingGongState curState = QingGongState::None;
    Sys::Action<QingGongState> stateCallBack;
    WeakRef<Rigidbody> body;
    Curve horizonCurve, verticalCurve; // while they run,
    float timer = 0;                   // since when
    Vector3 inputDir, lastValidPos;
    float lastFallingSpeed = 0;
    float downTimer = 0;  // how long there was no ground below it
    float stuckTimer = 0; // and how long it hardly rose or fell
    bool isForceLand = false, isGrounded = true, readyToGround = false;

    Rigidbody& GetBody();
    bool IsRunning() const { return horizonCurve || verticalCurve; }
    float Evaluate(Curve& curve) const;
    bool IsFalling(const Vector3& position, float speed);
    void CheckGround(const Vector3& position);
    void Land();
    void Turn(Rigidbody& self) const;
    void MoveForward(Vector3& velocity, const Vector3& position, const Vector3& forward);
    void Report(QingGongState state) const;

    void OnCreate() override;
    void OnEnable() override;
    void OnPhysicsStep() override;
    void OnDisable() override;
};

} // namespace Client
