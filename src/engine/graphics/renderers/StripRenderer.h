#pragma once

#include "engine/graphics/renderers/Renderer.h"

namespace Engine {

enum class LineAlignment { View = 0, TransformZ = 1 };
ENGINE_ENUM(LineAlignment, View, TransformZ)

// A strip through points of the world, which faces the camera or the object's z. Width and colour run from start to end.
class StripRenderer : public Renderer {
    ENGINE_TYPE(StripRenderer, Renderer)

public:
    LineAlignment alignment = LineAlignment::View;
    float startWidth = 1, endWidth = 1;
    Color startColor = Color::white, endColor = Color::white;

protected:
    StripRenderer() : Renderer(true) {}

    virtual void GetPoints(std::vector<Vector3>& points) const = 0; // from start to end; a closed line ends where it starts

private:
    uint32_t run = 0, count = 0;

    const std::vector<Vector3>& Points() const; // good until the next call
    Bounds ComputeBounds() const override;
    void Build(const View& view) override;
    Geometry GetGeometry(int) override;
    std::span<const Matrix4x4> GetDrawMatrices() const override { return {&Matrix4x4::identity, 1}; }
};

} // namespace Engine
