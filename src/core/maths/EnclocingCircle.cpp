/*
 * Finds the smallest circle around points on the xz plane by trying candidates. Each pair gives
 * the circle on its diameter and each triple the one through its points; the smallest that holds
 * all points wins.
 */
#include "core/maths/EnclocingCircle.h"

#include <algorithm>

namespace Client {

using Circle = EnclocingCircle::Circle;

Circle EnclocingCircle::CalcCircle(const Vector3& a, const Vector3& b) { return {(a + b) * 0.5f, Maths::Distance(a, b) * 0.5f}; }

// Returns the point where the perpendicular bisectors of b and c meet.
Vector3 EnclocingCircle::GetCircleCenter(float bx, float by, float cx, float cy) {
    // The third corner is the origin. For b = (4, 0) and c = (0, 2), d is 8 and the centre is x =
    // 2, z = 1. For points in a line d is 0, so the result isn't finite.
    const float b = bx * bx + by * by, c = cx * cx + cy * cy, d = bx * cy - by * cx;
    return {(cy * b - by * c) / (2 * d), 0, (bx * c - cx * b) / (2 * d)};
}

Circle EnclocingCircle::CalcCircle(const Vector3& a, const Vector3& b, const Vector3& c) {
    const Vector3 center = a + GetCircleCenter(b.x - a.x, b.z - a.z, c.x - a.x, c.z - a.z);
    return {center, Maths::Distance(center, a)};
}

bool EnclocingCircle::IsInside(const Circle& circle, const Vector3& point) {
    // The border counts as inside, as the points that define a circle lie on it.
    return circle.radius >= Maths::Distance(circle.center, point);
}

bool EnclocingCircle::isValidCircle(const Circle& circle, std::span<const Vector3> points) {
    return std::ranges::all_of(points, [&](const Vector3& point) { return IsInside(circle, point); });
}

Circle EnclocingCircle::GetEnclosingCircle(std::span<const Vector3> points) {
    Circle best({}, std::numeric_limits<float>::max());
    const auto consider = [&](const Circle& circle) {
        // The radius is compared first, which spares most larger circles the pass over all points.
        if (circle.radius < best.radius && isValidCircle(circle, points)) best = circle; // false for three points in a line
    };
    // Two or three points on its border determine the smallest circle, so these candidates
    // suffice. Ten points give 45 pairs and 120 triples. With fewer than two points there are
    // none, and the huge initial circle is returned.
    for (size_t i = 0; i < points.size(); ++i)
        for (size_t j = i + 1; j < points.size(); ++j) consider(CalcCircle(points[i], points[j]));
    for (size_t i = 0; i < points.size(); ++i)
        for (size_t j = i + 1; j < points.size(); ++j)
            for (size_t k = j + 1; k < points.size(); ++k) consider(CalcCircle(points[i], points[j], points[k]));
    return best;
}

} // namespace Client
