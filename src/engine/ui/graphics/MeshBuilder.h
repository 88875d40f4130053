#pragma once

#include "engine/object/maths/Color.h"
#include "engine/object/maths/Vectors.h"

#include <cstdint>
#include <span>
#include <vector>

namespace Engine {

struct UIVertex {
    Vector3 position, normal;
    Vector4 tangent;
    Color32 color = {255, 255, 255, 255};
    Vector4 uv0, uv1, uv2, uv3;
};

namespace UI {

// The mesh of a graphic while it is made. A quad is 4 vertices with the triangles 0 1 2 and 2 3 0.
class MeshBuilder {
public:
    int GetVertexCount() const { return static_cast<int>(vertices.size()); }
    const UIVertex& Get(int index) const { return vertices.at(static_cast<size_t>(index)); }
    void Set(int index, const UIVertex& vertex) { vertices.at(static_cast<size_t>(index)) = vertex; }
    void AddVertex(const UIVertex& vertex) { vertices.push_back(vertex); }
    void AddTriangle(int a, int b, int c);
    void AddQuad(const UIVertex* corners);
    // From one corner to the opposite one, in one colour.
    void AddQuad(const Vector2& min, const Vector2& max, const Vector2& uvMin, const Vector2& uvMax, const Color32& color);
    void Clear();

    // The mesh as three vertices for each triangle. After `SetStream` triangles share no vertices, so a quad has 6.
    void GetStream(std::vector<UIVertex>& stream) const;
    void SetStream(const std::vector<UIVertex>& stream);

    std::span<UIVertex> Vertices() { return vertices; }
    std::span<const uint32_t> Indices() const { return indices; }

private:
    std::vector<UIVertex> vertices;
    std::vector<uint32_t> indices;
};

} // namespace UI
} // namespace Engine
