/*
 * Draws a sprite as a strip of four vertices, which `Build` writes anew and `GetGeometry` hands
 * out by way of `run`. Box and vertices both start from `Corners`, so size and flips affect them
 * alike. Without a sprite the box is a point, nothing is built and the geometry is empty.
 */
#include "engine/graphics/renderers/SpriteRenderer.h"

#include "engine/graphics/SharedMaterial.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/geometry/FrameVertices.h"
#include "engine/graphics/scene/Frustum.h"
#include "engine/scene/AfterCopy.h"

namespace Engine {

ENGINE_DESCRIBE(SpriteRenderer) {
    type.Field("sprite", &SpriteRenderer::sprite)
        .Field("color", &SpriteRenderer::color)
        .Field("size", &SpriteRenderer::size)
        .Field("flipX", &SpriteRenderer::flipX)
        .Field("flipY", &SpriteRenderer::flipY);
    CopyNotes(&SpriteRenderer::kept);
}

void SpriteRenderer::OnEnable() {
    static SharedMaterial shared{"effects/Effect", "Default Sprite Material"};
    if (!GetSharedMaterial()) SetSharedMaterial(shared.Get());
    Renderer::OnEnable();
}

// Needs a sprite, so callers check for one first. A sprite 2 wide that is wanted 6 wide and
// flipped gets a scale of -3, which moves a corner from x = 1 to x = -3.
std::array<Vector2, 4> SpriteRenderer::Corners() const {
    const Vector2 whole = sprite->GetSize(), wanted = GetSize();
    const Vector2 scale = {wanted.x / whole.x * (flipX ? -1.0f : 1.0f), wanted.y / whole.y * (flipY ? -1.0f : 1.0f)};
    auto corners = sprite->GetVertices();
    for (Vector2& corner : corners) corner = Maths::Scale(corner, scale);
    return corners;
}

Bounds SpriteRenderer::ComputeBounds() const {
    if (!sprite) return {transform->GetPosition(), {}};
    const auto corners = Corners();
    // Flipping swaps the sides of opposite corners, so neither is the lower one for certain.
    const Vector2 a = Maths::Min(corners[0], corners[2]), b = Maths::Max(corners[0], corners[2]);
    return Move(Bounds::FromMinMax({a.x, a.y}, {b.x, b.y}), transform->LocalToWorld());
}

void SpriteRenderer::Build(const View&) {
    static const int mainTexture = ShaderNames::Id("_MainTex");
    if (!sprite) return;
    own.SetTexture(mainTexture, sprite->texture.Get());
    const auto corners = Corners(), uvs = sprite->GetUv();
    run = FrameVertices::Add(4);
    FrameVertex* vertex = FrameVertices::At(run);
    // The triangles are 0, 3, 1 and 3, 1, 2, which share a diagonal.
    for (size_t corner : {0, 3, 1, 2}) { // as a strip goes
        *vertex = {{corners[corner].x, corners[corner].y}, Vector3::back};
        vertex->color = color;
        vertex->uv0 = uvs[corner];
        ++vertex;
    }
}

Geometry SpriteRenderer::GetGeometry(int) { return sprite ? FrameVertices::Strip(run, 4) : Geometry(); }

} // namespace Engine
