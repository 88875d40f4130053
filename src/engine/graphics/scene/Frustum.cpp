/*
 * Turns a matrix into the six planes of its view, tests boxes against them and finds the box
 * around a moved box.
 */
#include "engine/graphics/scene/Frustum.h"

namespace Engine {

// What is seen has -w <= x, y, z <= w in clip space, so each plane is a sum of two rows.
FrustumPlanes GeometryUtility::CalculateFrustumPlanes(const Matrix4x4& matrix) {
    const auto plane = [&](int row, float side) {
        const Vector4 sum = matrix.GetRow(3) + matrix.GetRow(row) * side;
        const Vector3 normal = {sum.x, sum.y, sum.z};
        const float length = normal.Magnitude();
        // Dividing by the length makes the distances true ones. A zero normal cannot be divided,
        // so that plane passes or rejects everything by the sign of its w.
        return length > 0 ? Plane{normal / length, sum.w / length} : Plane{{}, sum.w};
    };
    return {plane(0, 1), plane(0, -1), plane(1, 1), plane(1, -1), plane(2, 1), plane(2, -1)};
}

bool GeometryUtility::TestPlanesAABB(const FrustumPlanes& planes, const Bounds& box) {
    for (const auto& [normal, distance] : planes) {
        // How far the box extends along the normal. Only a box whose foremost corner is behind a
        // plane fails, so some outside near the edges of the view still pass.
        const Vector3 reach = Maths::Scale(Vector3::Each([](float part) { return std::abs(part); }, normal), box.extents);
        if (Maths::Dot(normal, box.center) + distance + reach.Sum() < 0) return false;
    }
    return true;
}

Bounds Move(const Bounds& box, const Matrix4x4& matrix) {
    const float* m = matrix.values;
    const Vector3 e = box.extents;
    // The values lie column by column, hence the steps of 4. Absolute values give the farthest
    // corner on each axis.
    const auto reach = [&](int row) { return std::abs(m[row]) * e.x + std::abs(m[row + 4]) * e.y + std::abs(m[row + 8]) * e.z; };
    return {matrix.MultiplyPoint3x4(box.center), {reach(0), reach(1), reach(2)}};
}

} // namespace Engine
