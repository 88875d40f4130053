/*
 * Adds recoloured, moved copies of a graphic's triangles to its mesh. Setters and switching on or
 * off only mark the vertices; the copies are made when the mesh is next built and passed to
 * `ModifyMesh`, which must test `IsActive` itself.
 */
#include "engine/ui/graphics/MeshEffects.h"

#include "engine/ui/UiNumbers.h"

#include <algorithm>

namespace Engine::UI {

ENGINE_DESCRIBE(BaseMeshEffect) {}

ENGINE_DESCRIBE(Shadow) {
    type.Field("effectColor", &Shadow::effectColor)
        .Field("effectDistance", &Shadow::effectDistance)
        .Field("useGraphicAlpha", &Shadow::useGraphicAlpha);
}

ENGINE_DESCRIBE(Outline) {}

void BaseMeshEffect::MarkVertices() const {
    if (Graphic* graphic = GetGraphic()) graphic->MarkVertices();
}

void Shadow::SetEffectColor(const Color& value) {
    effectColor = value;
    MarkVertices();
}

void Shadow::SetEffectDistance(const Vector2& value) {
    constexpr float most = UiNumbers::furthestEffect;
    effectDistance = {std::clamp(value.x, -most, most), std::clamp(value.y, -most, most)};
    MarkVertices();
}

void Shadow::AddCopies(MeshBuilder& mesh, std::span<const Vector2> ways) const {
    // Kept between calls to save allocations, and shared by all effects, so calls must not
    // overlap.
    static std::vector<UIVertex> own, all;
    mesh.GetStream(own);
    all.clear();
    for (const Vector2& way : ways)
        for (UIVertex vertex : own) {
            vertex.position += {way.x, way.y, 0};
            const uint8_t alpha = vertex.color.a;
            vertex.color = effectColor;
            // The product is scaled back to a byte: an effect alpha of 200 on a vertex alpha of 51
            // gives 40.
            if (useGraphicAlpha) vertex.color.a = static_cast<uint8_t>(vertex.color.a * alpha / 255);
            all.push_back(vertex);
        }
    // The unchanged triangles go last, so they are drawn over the copies. An outline turns the 6
    // vertices of a quad into 30.
    all.insert(all.end(), own.begin(), own.end());
    mesh.SetStream(all);
}

void Shadow::ModifyMesh(MeshBuilder& mesh) {
    if (IsActive()) AddCopies(mesh, {&effectDistance, 1});
}

void Outline::ModifyMesh(MeshBuilder& mesh) {
    const auto [x, y] = GetEffectDistance();
    const Vector2 ways[] = {{x, y}, {x, -y}, {-x, y}, {-x, -y}};
    if (IsActive()) AddCopies(mesh, ways);
}

} // namespace Engine::UI
