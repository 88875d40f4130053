#pragma once

#include "engine/ui/graphics/MaskableGraphic.h"

namespace Kestrom {

// A chart with an axis for each value, from the middle to the corners of a regular polygon, the first of which points up. It counts in
// parts of its rectangle, which a value of 1 fills.
class RadarChart : public UI::MaskableGraphic {
    ENGINE_TYPE(RadarChart, UI::MaskableGraphic)

public:
    int verticesCount = 5;
    float maxVolume = 1; // at the outer frame

protected:
    RadarChart() = default;
    float AngleOf(int corner) const { return 90 - static_cast<float>(corner) * 360 / static_cast<float>(verticesCount); }
    static Vector2 PointAt(float radius, float degrees);             // from the middle
    int AddPoint(UI::MeshBuilder& mesh, const Vector2& point) const; // its number in the mesh
};

// The frame with its axes and a grid of smaller ones.
class RadarChartLine : public RadarChart {
    ENGINE_TYPE(RadarChartLine, RadarChart)

public:
    float lineWidth = 0.02f;
    bool drawMajorGrid = true;
    float majorGridInterval = 0.2f;

    void FillMesh(UI::MeshBuilder& mesh) override;

private:
    void DrawFrame(UI::MeshBuilder& mesh, float value) const;
    void DrawAxes(UI::MeshBuilder& mesh) const;
};

// The area between the values.
class RadarChartPolygon : public RadarChart {
    ENGINE_TYPE(RadarChartPolygon, RadarChart)

public:
    void SetVolume(int index, float value);
    float GetVolume(int index) const; // 0 where none was set, `maxVolume` at most

    void FillMesh(UI::MeshBuilder& mesh) override;

private:
    std::vector<float> volumes;
};

} // namespace Kestrom
