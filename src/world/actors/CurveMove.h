#pragma once

#include "engine/object/Actions.h"
#include "engine/object/maths/AnimationCurve.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Moves its object relative to the parent. Each axis and the size follow curves of their own.
class CurveMove final : public ScriptBehaviour {
    ENGINE_TYPE(CurveMove, ScriptBehaviour)

public:
    // Where a curve is 1, the object has covered the whole way. A new move replaces the old one, whose `onEnd` is then never called.
    void Move(const Vector3& way, float seconds, const Sys::Action<>& onEnd);
    void MoveTo(const Vector3& position, float seconds, const Sys::Action<>& onEnd);
    void StopMove() { totalTime = 0; } // stops where it is, without a callback
    bool IsMoveing() const { return totalTime > 0; }

private:
    static AnimationCurve Straight() { return AnimationCurve::Linear(0, 0, 1, 1); }

    AnimationCurve elasticX = Straight(), elasticY = Straight(), elasticZ = Straight(), scale = Straight();
    Vector3 startPos, distanceUnit;
    float elapseTime = 0, totalTime = 0;
    Sys::Action<> moveEndCallback;

    void OnFrame() override;
};

} // namespace Client
