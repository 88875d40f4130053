/*
 * Builds the meshes of a radar chart: one class draws the frame, axes and grid as thin strips, the
 * other fills the area between the values. Both get the direction of a corner from `AngleOf`, turn
 * it into a point with `PointAt` and add that with `AddPoint`, which scales it to the rectangle. A
 * value is halved to get its radius, since 1 spans the whole rectangle and the points count from
 * its middle.
 */
#include "ui/graphics/RadarChart.h"

namespace Kestrom {

ENGINE_DESCRIBE(RadarChart) { type.Field("verticesCount", &RadarChart::verticesCount).Field("maxVolume", &RadarChart::maxVolume); }

ENGINE_DESCRIBE(RadarChartLine) {
    type.Field("lineWidth", &RadarChartLine::lineWidth)
        .Field("drawMajorGrid", &RadarChartLine::drawMajorGrid)
        .Field("majorGridInterval", &RadarChartLine::majorGridInterval);
}

ENGINE_DESCRIBE(RadarChartPolygon) { type.Field("volumes", &RadarChartPolygon::volumes); }

// With fewer than three corners there is no area, and the cosine in `DrawFrame` could be zero. The
// other limit keeps a tiny interval from filling the mesh.
static constexpr int fewestCorners = 3, mostGridLines = 100;

Vector2 RadarChart::PointAt(float radius, float degrees) {
    const float angle = degrees * Maths::degreesToRadians;
    return {radius * std::cos(angle), radius * std::sin(angle)};
}

int RadarChart::AddPoint(UI::MeshBuilder& mesh, const Vector2& point) const {
    const Rect rect = GetRectTransform()->GetRect();
    UIVertex vertex;
    // The point {0, 0} lands in the middle and {0.5, 0} on the right edge, wherever the pivot is.
    vertex.position = {rect.x + (0.5f + point.x) * rect.width, rect.y + (0.5f + point.y) * rect.height, 0};
    vertex.color = GetColor();
    mesh.AddVertex(vertex);
    return mesh.GetVertexCount() - 1;
}

void RadarChartLine::FillMesh(UI::MeshBuilder& mesh) {
    if (maxVolume == 0 || verticesCount < fewestCorners) return;
    DrawFrame(mesh, maxVolume);
    DrawAxes(mesh);
    if (!drawMajorGrid || majorGridInterval <= 0 || majorGridInterval >= maxVolume) return;
    // With a volume of 1 and an interval of 0.2 there are five frames, at 0.2, 0.4 and so on.
    const int count = std::min(Maths::ToInt(maxVolume / majorGridInterval), mostGridLines);
    for (int i = 1; i <= count; ++i) DrawFrame(mesh, majorGridInterval * static_cast<float>(i));
}

void RadarChartLine::DrawFrame(UI::MeshBuilder& mesh, float value) const {
    // Corners lie farther apart than the sides they join, so the width is divided by the cosine of
    // half a corner's angle. For four corners and a width of 0.02 they are about 0.028 apart,
    // which makes the sides 0.02 wide.
    const float half = lineWidth / std::cos(Maths::pi / static_cast<float>(verticesCount)) / 2, radius = value / 2;
    const int first = mesh.GetVertexCount(), count = 2 * verticesCount;
    for (int i = 0; i < verticesCount; ++i) {
        AddPoint(mesh, PointAt(radius - half, AngleOf(i)));
        AddPoint(mesh, PointAt(radius + half, AngleOf(i)));
    }
    for (int i = 0; i < count; i += 2) {
        // Even numbers are inner points, odd ones outer. The remainder joins the last side to the
        // first corner.
        const int next = (i + 2) % count;
        mesh.AddTriangle(first + i, first + i + 1, first + next);
        mesh.AddTriangle(first + next, first + i + 1, first + next + 1);
    }
}

void RadarChartLine::DrawAxes(UI::MeshBuilder& mesh) const {
    // Half the angle that an arc as long as `lineWidth` takes up at the outer frame: about 1.15
    // degrees for a width of 0.02 and a volume of 1.
    const float half = lineWidth * 90 / (maxVolume * Maths::pi / 2); // degrees
    for (int i = 0; i < verticesCount; ++i) {
        const Vector2 a = PointAt(maxVolume / 2, AngleOf(i) - half), b = PointAt(maxVolume / 2, AngleOf(i) + half);
        // Half the distance between the outer points, set off to both sides of the middle, keeps
        // the strip equally wide all along.
        const int first = AddPoint(mesh, (a - b) / 2);
        for (const Vector2& point : {(b - a) / 2, a, b}) AddPoint(mesh, point);
        mesh.AddTriangle(first, first + 3, first + 2);
        mesh.AddTriangle(first, first + 1, first + 3);
    }
}

void RadarChartPolygon::SetVolume(int index, float value) {
    if (index < 0) return;
    const auto slot = static_cast<size_t>(index);
    // Values that are skipped over become 0. The cap is applied on reading, so a later change of
    // `maxVolume` counts for old values, too.
    if (slot >= volumes.size()) volumes.resize(slot + 1);
    volumes[slot] = value;
    MarkVertices();
}

float RadarChartPolygon::GetVolume(int index) const {
    const auto slot = static_cast<size_t>(index);
    return index >= 0 && slot < volumes.size() ? std::min(volumes[slot], maxVolume) : 0;
}

void RadarChartPolygon::FillMesh(UI::MeshBuilder& mesh) {
    if (volumes.empty() || maxVolume == 0 || verticesCount < fewestCorners) return;
    AddPoint(mesh, {});
    for (int i = 0; i < verticesCount; ++i) AddPoint(mesh, PointAt(GetVolume(i) / 2, AngleOf(i)));
    // A fan around point 0, the middle, so the mesh has to be empty before. With five corners the
    // last triangle is 0, 5, 1.
    for (int i = 1; i <= verticesCount; ++i) mesh.AddTriangle(0, i, i % verticesCount + 1);
}

} // namespace Kestrom
