/*
 * Computes a box around points, and how large a box appears to a camera. The screen size comes
 * either from projecting all eight corners or, more cheaply, from distance and field of view
 * alone.
 */
#include "core/maths/BoundsUtility.h"

namespace SrpEngine {

Bounds BoundsUtility::CalcBoundsInPositions(std::span<const Vector4> positions) {
    if (positions.empty()) return {};
    // Starting from zero instead would pull the origin into every box.
    Vector4 min = positions[0], max = positions[0];
    for (const Vector4& position : positions) min = Maths::Min(min, position), max = Maths::Max(max, position);
    return Bounds::FromMinMax({min.x, min.y, min.z}, {max.x, max.y, max.z});
}

namespace Algorithm {

Vector2 SrpBoundsCal::CalcBoundsScreenUV(const Vector3& center, const Vector3& extent, const Matrix4x4& viewProjection) {
    Vector2 min{1, 1}, max{-1, -1};
    for (int corner = 0; corner < 8; ++corner) {
        // Each bit of the number picks the sign of one axis: corner 5, binary 101, gives -1, 1,
        // -1.
        const Vector3 sign{corner & 4 ? -1.0f : 1.0f, corner & 2 ? -1.0f : 1.0f, corner & 1 ? -1.0f : 1.0f};
        const Vector3 at = center + Maths::Scale(extent, sign);
        const Vector4 seen = viewProjection * Vector4{at.x, at.y, at.z, 1};
        const float x = seen.x / seen.w, y = seen.y / seen.w;
        min = {std::fmin(min.x, x), std::fmin(min.y, y)}; // unlike `Maths::Min` these ignore NaN
        max = {std::fmax(max.x, x), std::fmax(max.y, y)};
    }
    // Maps -1 to 1 onto 0 to 1 and cuts off what is outside. Edges at -0.5 and 0.5 become 0.25 and
    // 0.75, a width of 0.5; a box wholly beside the screen gets 0.
    const auto onScreen = [](float value) { return std::fmax(0.0f, std::fmin(1.0f, value * 0.5f + 0.5f)); };
    return {onScreen(max.x) - onScreen(min.x), onScreen(max.y) - onScreen(min.y)};
}

float SrpBoundsCal::SizeTestInEvalute(const Vector3& cameraPosition, float fieldOfView, const Vector3& center, const Vector3& extents) {
    const float longest = std::fmax(extents.x, std::fmax(extents.y, extents.z));
    // A half edge of 1 at distance 10 with a field of view of 90 degrees gives 1 / (10 * 1) = 0.1.
    return longest / (Maths::Distance(cameraPosition, center) * std::tan(fieldOfView * Maths::degreesToRadians * 0.5f));
}

} // namespace Algorithm

} // namespace SrpEngine
