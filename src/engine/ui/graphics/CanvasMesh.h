#pragma once

#include "engine/ui/graphics/MeshBuilder.h"

namespace Engine {

// The finished mesh of a graphic. Most need only the short vertices; the others also have a `Rest` for each.
struct CanvasMesh {
    struct Vertex {
        Vector3 position;
        Color32 color;
        Vector2 uv;
    };
    struct Rest {
        Vector2 uvRest;
        Vector4 uv1, tangent;
    };
    std::vector<Vertex> vertices;
    std::vector<Rest> rests; // empty, or one for each vertex
    std::vector<uint32_t> indices;

    bool IsEmpty() const { return indices.empty(); }
    void Clear() { vertices.clear(), rests.clear(), indices.clear(); }
    void Take(UI::MeshBuilder& built);
};

} // namespace Engine
