/*
 * Edits and evaluates a chain of cubic curves that share their joints, so n curves have 3n + 1
 * points and n + 1 modes. Edits move points first, then let `EnforceMode` correct the opposite
 * handle, and tell of the change last, when the points agree again. Reading finds the curve for a
 * position, evaluates it in the object's space and converts the result to the world.
 */
#include "core/scene/BezierSpline.h"

#include "core/maths/BezierTool.h"
#include "engine/scene/Transform.h"

namespace Kestrom {

ENGINE_DESCRIBE(Spline) {}
ENGINE_DESCRIBE(BezierSpline) {
    type.Field("points", &BezierSpline::points).Field("modes", &BezierSpline::modes).Field("loop", &BezierSpline::loop);
}

void BezierSpline::TellChange() const {
    if (ChangedEvent) ChangedEvent();
}

void BezierSpline::Reset() {
    points = {{1, 0, 0}, {2, 0, 0}, {3, 0, 0}, {4, 0, 0}};
    modes = {PointMode::Free, PointMode::Free};
    TellChange();
}

void BezierSpline::SetLoop(bool on) {
    loop = on;
    if (on) {
        modes.back() = modes.front();
        // Moves nothing at the first joint, but puts the last one onto it. `loop` must already be
        // set for that.
        MovePoint(0, points.front());
    }
    TellChange();
}

void BezierSpline::SetControlPoint(int index, const Vector3& point) {
    MovePoint(index, point);
    TellChange();
}

void BezierSpline::MovePoint(int index, const Vector3& point) {
    const int last = GetControlPointCount() - 1;
    // An index out of range throws here, before the unchecked accesses below.
    const Vector3 way = point - GetControlPoint(index);
    const auto move = [&](int handle) {
        if (handle >= 0 && handle <= last) points[static_cast<size_t>(handle)] += way;
    };
    const bool isEnd = loop && (index == 0 || index == last);
    if (isEnd) {
        move(1);
        move(last - 1);
        points.front() = points.back() = point;
    } else {
        if (index % 3 == 0) move(index - 1), move(index + 1);
        points[static_cast<size_t>(index)] = point;
    }
    EnforceMode(index);
}

void BezierSpline::SetControlPointMode(int index, PointMode mode) {
    const auto joint = static_cast<size_t>((index + 1) / 3);
    modes.at(joint) = mode;
    // In a loop the first and last joint are one place, so they share a mode.
    if (loop && (joint == 0 || joint + 1 == modes.size())) modes.front() = modes.back() = mode;
    EnforceMode(index);
    TellChange();
}

void BezierSpline::AddCurve() {
    const Vector3 end = points.back(), way = (end - points[points.size() - 2]).Normalized();
    // Two handles and the new joint, in the direction in which the path ended: after (3, 0, 0),
    // (4, 0, 0) come (5, 0, 0), (7, 0, 0) and (10, 0, 0).
    for (const float distance : {1.0f, 3.0f, 6.0f}) points.push_back(end + way * distance);
    modes.push_back(modes.back());
    // The former last joint, which now has a handle on its far side, too.
    EnforceMode(GetControlPointCount() - 4);
    if (loop) {
        points.back() = points.front();
        modes.back() = modes.front();
        EnforceMode(0);
    }
    TellChange();
}

// Moves the handle on the other side of the joint. Joints at the ends have one only in a loop.
void BezierSpline::EnforceMode(int index) {
    // Points 2, 3 and 4 all belong to joint 1, whose own point is 3.
    const int joint = (index + 1) / 3, last = GetControlPointCount() - 1;
    const PointMode mode = modes[static_cast<size_t>(joint)];
    if (mode == PointMode::Free || (!loop && (joint == 0 || 3 * joint == last))) return;
    const int before = joint == 0 ? last - 1 : 3 * joint - 1, behind = 3 * joint == last ? 1 : 3 * joint + 1;
    // The handle that was touched stays and the other follows. For the joint itself, the one
    // before it stays.
    const bool isBefore = index <= 3 * joint;
    const Vector3 middle = GetControlPoint(3 * joint), way = middle - GetControlPoint(isBefore ? before : behind);
    Vector3& other = points[static_cast<size_t>(isBefore ? behind : before)];
    // Aligned keeps the other handle's own length, mirrored takes over that of the first.
    other = middle + (mode == PointMode::Mirrored ? way : way.Normalized() * Maths::Distance(middle, other));
}

// Returns the first point of the curve at `t`, and changes `t` to the position on that curve.
const Vector3* BezierSpline::FindCurve(float& t) const {
    const int count = GetCurveCount();
    const float along = Maths::Clamp01(t) * static_cast<float>(count);
    // Without the upper limit, `t` = 1 would start a curve behind the last one. With two curves,
    // 0.75 gives 1.5: curve 1 at 0.5.
    const int curve = std::max(std::min(static_cast<int>(along), count - 1), 0);
    t = along - static_cast<float>(curve);
    return &points.at(static_cast<size_t>(3 * curve + 3)) - 3;
}

Vector3 BezierSpline::GetPoint(float t) const {
    const Vector3* p = FindCurve(t);
    return transform->TransformPoint(BezierTool::GetPoint(p[0], p[1], p[2], p[3], t));
}

Vector3 BezierSpline::GetVelocity(float t) const {
    const Vector3* p = FindCurve(t);
    return transform->LocalToWorld().MultiplyVector(BezierTool::GetFirstDerivative(p[0], p[1], p[2], p[3], t));
}

} // namespace Kestrom
