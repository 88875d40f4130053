/*
 * Hands the mesh to the derived effect as a flat list of triangles and writes it back only when
 * `Modify` returns true, so a refusal undoes whatever was already changed.
 */
#include "ui/effects/StreamEffect.h"

#include "engine/ui/canvas/RectTransform.h"
#include "ui/effects/UIMaterialEffect.h"

namespace Kestrom {

ENGINE_DESCRIBE(StreamEffect) {}

void StreamEffect::ModifyMesh(UI::MeshBuilder& mesh) {
    static Stream stream;
    if (!IsActive() || !mesh.GetVertexCount()) return;
    mesh.GetStream(stream);
    if (Modify(stream)) mesh.SetStream(stream);
}

Rect StreamEffect::BoxAround(std::span<const UIVertex> vertices) {
    // The first vertex replaces both bounds; an empty list would leave them infinite.
    Vector2 min = {INFINITY, INFINITY}, max = -min;
    for (const UIVertex& vertex : vertices) {
        const Vector2 position = {vertex.position.x, vertex.position.y};
        min = Maths::Min(min, position), max = Maths::Max(max, position);
    }
    return Rect::FromMinMax(min, max);
}

Rect StreamEffect::OwnBox() const { return GetRectTransform()->GetRect(); }

bool StreamEffect::HasLooks() const { return GetComponent<UIMaterialEffect>(); }

} // namespace Kestrom
