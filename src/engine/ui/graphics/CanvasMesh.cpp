/*
 * Copies a built mesh into the compact form, splitting off the seldom used vertex data.
 */
#include "engine/ui/graphics/CanvasMesh.h"

#include <algorithm>

namespace Engine {

static bool IsLong(const UIVertex& vertex) {
    const auto isSet = [](const Vector4& v) { return v.x != 0 || v.y != 0 || v.z != 0 || v.w != 0; };
    return vertex.uv0.z != 0 || vertex.uv0.w != 0 || isSet(vertex.uv1) || isSet(vertex.tangent);
}

void CanvasMesh::Take(UI::MeshBuilder& built) {
    Clear();
    const auto from = built.Vertices();
    // One long vertex is enough to give all of them a rest, so that both lists share their
    // indices; otherwise `rests` stays empty.
    const bool isLong = std::ranges::any_of(from, IsLong);
    for (const UIVertex& vertex : from) {
        vertices.push_back({vertex.position, vertex.color, {vertex.uv0.x, vertex.uv0.y}});
        if (isLong) rests.push_back({{vertex.uv0.z, vertex.uv0.w}, vertex.uv1, vertex.tangent});
    }
    indices.assign(built.Indices().begin(), built.Indices().end());
}

} // namespace Engine
