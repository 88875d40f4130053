#include "engine/graphics/renderers/LineRenderer.h"

namespace Engine {

ENGINE_DESCRIBE(LineRenderer) {
    type.Field("positions", &LineRenderer::positions)
        .Field("loop", &LineRenderer::loop)
        .Field("useWorldSpace", &LineRenderer::useWorldSpace);
}

Vector3 LineRenderer::GetPosition(int index) const { return positions.at(static_cast<size_t>(index)); }
void LineRenderer::SetPosition(int index, const Vector3& position) { positions.at(static_cast<size_t>(index)) = position; }

void LineRenderer::GetPoints(std::vector<Vector3>& points) const {
    points = positions;
    if (loop && points.size() > 2) points.push_back(points[0]);
    if (!useWorldSpace)
        for (Vector3& point : points) point = transform->TransformPoint(point);
}

} // namespace Engine
