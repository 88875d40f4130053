/*
 * Turns a line of world points into a strip with two vertices per point, one on either side. A
 * derived class supplies the points through `GetPoints`, and both the box and `Build` fetch them
 * anew. `Build` leaves `run` and `count` for `GetGeometry`, so it has to come first.
 */
#include "engine/graphics/renderers/StripRenderer.h"

#include "engine/graphics/geometry/FrameVertices.h"

namespace Engine {

ENGINE_DESCRIBE(StripRenderer) {
    type.Field("alignment", &StripRenderer::alignment)
        .Field("startWidth", &StripRenderer::startWidth)
        .Field("endWidth", &StripRenderer::endWidth)
        .Field("startColor", &StripRenderer::startColor)
        .Field("endColor", &StripRenderer::endColor);
}

// All strips share this list to reuse its memory, so a second call overwrites what the first one
// returned.
const std::vector<Vector3>& StripRenderer::Points() const {
    static std::vector<Vector3> points;
    points.clear();
    GetPoints(points);
    return points;
}

Bounds StripRenderer::ComputeBounds() const {
    const std::vector<Vector3>& points = Points();
    if (points.empty()) return {transform->GetPosition(), {}};
    Bounds box{points[0], {}};
    for (const Vector3& point : points) box.Encapsulate(point);
    // The strip reaches half its width beyond its points, which the box of the points alone would
    // miss.
    box.Expand(std::max(startWidth, endWidth));
    return box;
}

void StripRenderer::Build(const View& view) {
    const std::vector<Vector3>& points = Points();
    // Fewer than two points give no direction. The zero also replaces the count of an earlier
    // build.
    count = points.size() < 2 ? 0 : static_cast<uint32_t>(2 * points.size());
    if (!count) return;
    run = FrameVertices::Add(count);
    FrameVertex* vertex = FrameVertices::At(run);
    const bool isClosed = points.front() == points.back();
    const size_t last = points.size() - 1;
    float length = 0, passed = 0;
    for (size_t i = 0; i < last; ++i) length += Maths::Distance(points[i], points[i + 1]);

    const Vector3 forward = transform->GetForward();
    for (size_t i = 0; i <= last; ++i) {
        if (i) passed += Maths::Distance(points[i - 1], points[i]);
        // A closed line holds its first point twice, so the neighbour lies one further. With A, B,
        // C, A both ends take their direction from C to B and meet at the same angle.
        const Vector3& before = points[i ? i - 1 : isClosed ? last - 1 : 0];
        const Vector3& after = points[i < last ? i + 1 : isClosed ? 1 : last];
        const Vector3 towards = alignment == LineAlignment::TransformZ ? forward
                                : view.isOrthographic                  ? -view.forward
                                                                       : view.eye - points[i];
        // With pieces of length 1 and 3 the middle point has a share of 0.25. If all points
        // coincide, the share stays 0 instead of dividing by zero.
        const float share = length > 0 ? passed / length : 0;
        const Vector3 side = Maths::Cross(after - before, towards).Normalized() * (Maths::Lerp(startWidth, endWidth, share) / 2);
        const Color32 color = Maths::Lerp(startColor, endColor, share);
        for (const float across : {0.0f, 1.0f}) {
            *vertex = {points[i] + side * (2 * across - 1), towards.Normalized()};
            vertex->color = color;
            vertex->uv0 = {share, across};
            ++vertex;
        }
    }
}

Geometry StripRenderer::GetGeometry(int) { return FrameVertices::Strip(run, count); }

} // namespace Engine
