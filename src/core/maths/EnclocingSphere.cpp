#include "core/maths/EnclocingSphere.h"

#include <algorithm>
#include <vector>

namespace SrpEngine {

namespace {

using Sphere = EnclocingSphere::Sphere;

constexpr float scale = 1.00001f;
constexpr float epsilon = scale - 1;

// Returns the sphere through the one to four points before `end`, the last one first, or an empty one if they lie in a line or plane. The
// centre has the same distance to all points, which gives linear equations, solved by Cramer's rule.
Sphere Around(const Vector3* end, int count) {
    const auto point = [&](int i) { return end[-1 - i]; };
    const auto sphere = [&](const Vector3& way, float divisor) -> Sphere {
        if (divisor == 0) return {};
        const Vector3 center = way / divisor;
        return {point(0) + center, center.Magnitude() * scale};
    };
    if (count == 0) return {};
    if (count == 1) return {point(0), 0};
    const Vector3 a = point(1) - point(0);
    if (count == 2) return {(point(0) + point(1)) * 0.5f, (std::sqrt(a.SqrMagnitude() * 0.25f) + scale) - 1};
    const Vector3 b = point(2) - point(0), across = Maths::Cross(a, b);
    if (count == 3)
        return sphere(Maths::Cross(across, a) * b.SqrMagnitude() + Maths::Cross(b, across) * a.SqrMagnitude(), 2 * across.SqrMagnitude());
    const Vector3 c = point(3) - point(0), bc = Maths::Cross(b, c);
    return sphere(across * c.SqrMagnitude() + Maths::Cross(c, a) * b.SqrMagnitude() + bc * a.SqrMagnitude(), 2 * Maths::Dot(a, bc));
}

// Welzl: a point outside of the sphere found so far lies on the surface of the right one. `first` is the first point that may be inside;
// the `fixed` ones before it are on the surface.
Sphere Enclose(Vector3* first, int count, int fixed) {
    Sphere sphere = Around(first, fixed);
    if (fixed == 4) return sphere;
    for (int i = 0; i < count; ++i) {
        const float outside = (first[i] - sphere.center).SqrMagnitude() - sphere.radius * sphere.radius;
        if (outside <= epsilon) continue;
        std::rotate(first, first + i, first + i + 1); // to the front, where it is found early
        sphere = Enclose(first + 1, i, fixed + 1);
    }
    return sphere;
}

} // namespace

Sphere EnclocingSphere::GetEnclosingSphere(std::span<const Vector3> points) {
    std::vector<Vector3> copy(points.begin(), points.end());
    return Enclose(copy.data(), static_cast<int>(copy.size()), 0);
}

} // namespace SrpEngine
