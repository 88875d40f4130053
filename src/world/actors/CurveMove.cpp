/*
 * Moves and scales an object by four curves over a given time. An order stores the start, the way
 * and the duration; each frame then evaluates the curves at the elapsed share, so 0.5 of 2 seconds
 * reads them at 0.25.
 */
#include "world/actors/CurveMove.h"

#include "engine/platform/Time.h"
#include "engine/scene/Transform.h"

namespace Client {

ENGINE_DESCRIBE(CurveMove) {
    type.Field("elasticX", &CurveMove::elasticX)
        .Field("elasticY", &CurveMove::elasticY)
        .Field("elasticZ", &CurveMove::elasticZ)
        .Field("scale", &CurveMove::scale);
}

void CurveMove::Move(const Vector3& way, float seconds, const Sys::Action<>& onEnd) {
    startPos = transform->GetLocalPosition();
    distanceUnit = way;
    elapseTime = 0;
    totalTime = seconds;
    moveEndCallback = onEnd;
}

void CurveMove::MoveTo(const Vector3& position, float seconds, const Sys::Action<>& onEnd) {
    Move(position - transform->GetLocalPosition(), seconds, onEnd);
}

void CurveMove::OnFrame() {
    // Also keeps the division below from a total of 0.
    if (!IsMoveing()) return;
    elapseTime += Time::GetDeltaTime();
    const float part = elapseTime / totalTime;
    const Vector3 parts = {elasticX.Evaluate(part), elasticY.Evaluate(part), elasticZ.Evaluate(part)};
    transform->SetLocalPosition(startPos + Maths::Scale(distanceUnit, parts));
    transform->SetLocalScale(Vector3::one * scale.Evaluate(part));
    if (elapseTime < totalTime) return;
    // Cleared before the call, so that a move ordered by the callback isn't wiped out.
    totalTime = 0;
    if (moveEndCallback) moveEndCallback();
}

} // namespace Client
