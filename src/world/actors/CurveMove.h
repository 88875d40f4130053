#pragma once

#include "engine/object/Actions.h"
#include "engine/object/maths/AnimationCurve.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Client {

// Moves its object as seen from the parent, each axis and the size by a curve of its own.
class CurveMove final : public ScriptBehaviour {
    ENGINE_TYPE(CurveMove, ScriptBehaviour)

public:
    // Where a curve is 1 the object has gone this whole way. A new move takes the place of the old one, which calls nobody.
    void Move(const Vector3& way, float seconds, const Sys::Action<>& onEnd);
    void MoveTo(const Vector3& position, float seconds, const Sys::Action<>& onEnd);
    void StopMove() { totalTime = 0; } // where it is; calls nobody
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
