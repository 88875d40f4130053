/*
 * Keeps the points of a line and hands them to the strip renderer in world space, closed to a loop
 * on demand.
 */
#include "engine/graphics/renderers/LineRenderer.h"

#include "engine/object/Items.h"
#include "engine/object/Limits.h"

namespace Engine {

ENGINE_DESCRIBE(LineRenderer) {
    type.Field("positions", &LineRenderer::positions)
        .Field("loop", &LineRenderer::loop)
        .Field("useWorldSpace", &LineRenderer::useWorldSpace);
}

void LineRenderer::SetPositionCount(int count) {
    // Negative counts become 0 before the limits are checked.
    positions.resize(static_cast<size_t>(InLimits(0, 100'000, std::max(count, 0), "positionCount")));
}
Vector3 LineRenderer::GetPosition(int index) const { return ItemAt(positions, index, "positionCount"); }
void LineRenderer::SetPosition(int index, const Vector3& position) { ItemAt(positions, index, "positionCount") = position; }

void LineRenderer::GetPoints(std::vector<Vector3>& points) const {
    points = positions;
    // Points A, B, C become A, B, C, A. This comes before the transform, so that the repeated
    // point moves as well.
    if (loop && points.size() > 2) points.push_back(points[0]);
    if (!useWorldSpace)
        for (Vector3& point : points) point = transform->TransformPoint(point);
}

} // namespace Engine
