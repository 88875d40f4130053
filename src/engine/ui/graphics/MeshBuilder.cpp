/*
 * Collects vertices and the indices that join them into triangles. Effects can unroll the mesh
 * with `GetStream`, work on plain triples, and put it back with `SetStream`.
 */
#include "engine/ui/graphics/MeshBuilder.h"

#include <stdexcept>

namespace Engine::UI {

void MeshBuilder::Clear() {
    vertices.clear();
    indices.clear();
}

void MeshBuilder::AddTriangle(int a, int b, int c) {
    for (const int index : {a, b, c}) {
        // Bad indices are refused here, so that `GetStream` can look vertices up without a check
        // of its own.
        if (index < 0 || index >= GetVertexCount()) throw std::out_of_range("vertex " + std::to_string(index) + " of a triangle");
        indices.push_back(static_cast<uint32_t>(index));
    }
}

void MeshBuilder::AddQuad(const UIVertex* corners) {
    // Counted before the insertion: in a mesh with 4 vertices the new quad gets the triangles 4 5
    // 6 and 6 7 4.
    const int first = GetVertexCount();
    vertices.insert(vertices.end(), corners, corners + 4);
    AddTriangle(first, first + 1, first + 2);
    AddTriangle(first + 2, first + 3, first);
}

void MeshBuilder::AddQuad(const Vector2& min, const Vector2& max, const Vector2& uvMin, const Vector2& uvMax, const Color32& color) {
    const auto corner = [&](float x, float y, float u, float v) {
        UIVertex vertex;
        vertex.position = {x, y, 0}, vertex.uv0 = {u, v, 0, 0}, vertex.color = color;
        return vertex;
    };
    const UIVertex corners[] = {corner(min.x, min.y, uvMin.x, uvMin.y), corner(min.x, max.y, uvMin.x, uvMax.y),
                                corner(max.x, max.y, uvMax.x, uvMax.y), corner(max.x, min.y, uvMax.x, uvMin.y)};
    AddQuad(corners);
}

void MeshBuilder::GetStream(std::vector<UIVertex>& stream) const {
    stream.clear();
    for (const uint32_t index : indices) stream.push_back(vertices[index]);
}

void MeshBuilder::SetStream(const std::vector<UIVertex>& stream) {
    vertices = stream;
    // Rounds down to whole triangles: 7 vertices give 6 indices, and the last vertex stays unused.
    indices.resize(stream.size() / 3 * 3);
    for (size_t i = 0; i < indices.size(); ++i) indices[i] = static_cast<uint32_t>(i);
}

} // namespace Engine::UI
