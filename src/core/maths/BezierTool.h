#pragma once

#include "engine/object/maths/Vectors.h"

namespace Kestrom {

// Curves from the first point to the last. The points between pull them towards themselves.
struct BezierTool {
    static Vector3 GetPoint(const Vector3& p0, const Vector3& p1, const Vector3& p2, float t) {
        t = Maths::Clamp01(t);
        const float u = 1 - t;
        return p0 * (u * u) + p1 * (2 * u * t) + p2 * (t * t);
    }
    static Vector3 GetPoint(const Vector3& p0, const Vector3& p1, const Vector3& p2, const Vector3& p3, float t) {
        t = Maths::Clamp01(t);
        const float u = 1 - t;
        return p0 * (u * u * u) + p1 * (3 * u * u * t) + p2 * (3 * u * t * t) + p3 * (t * t * t);
    }
    static Vector3 GetFirstDerivative(const Vector3& p0, const Vector3& p1, const Vector3& p2, float t) { // also outside of the curve
        return (p1 - p0) * (2 * (1 - t)) + (p2 - p1) * (2 * t);
    }
    static Vector3 GetFirstDerivative(const Vector3& p0, const Vector3& p1, const Vector3& p2, const Vector3& p3, float t) {
        t = Maths::Clamp01(t);
        const float u = 1 - t;
        return (p1 - p0) * (3 * u * u) + (p2 - p1) * (6 * u * t) + (p3 - p2) * (3 * t * t);
    }
};

} // namespace Kestrom
