/*
 * Turns the outline of a sprite into a mesh and hands it to the mesh filter, while the renderer
 * gets the texture through a property block. That way the shared material stays untouched and each
 * object can still have its own picture. `Show` brings both in line with `sprite` and has to run
 * after each change of it.
 */
#include "ui/graphics/MeshSprite.h"

#include "engine/graphics/SharedMaterial.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/scene/AfterCopy.h"
#include "engine/scene/NeedComponent.h"

namespace Client {

ENGINE_DESCRIBE(MeshSprite) {
    type.Field("m_sprite", &MeshSprite::sprite).Requires<MeshFilter>().Requires<MeshRenderer>();
    CopyNotes(&MeshSprite::kept);
}

static Ref<Mesh> MakeMesh(const Sprite& sprite) {
    std::vector<Vector3> corners;
    for (const Vector2& corner : sprite.GetVertices()) corners.push_back({corner.x, corner.y, 0});
    const std::vector<int> triangles(sprite.triangles.begin(), sprite.triangles.end());
    const Ref<Mesh> mesh = New<Mesh>();
    mesh->SetVertices(corners);
    mesh->Set<Vector2>(VertexInput::UV0, sprite.GetUv());
    mesh->SetTriangles(triangles);
    return mesh;
}

void MeshSprite::OnCreate() {
    static SharedMaterial shared{"UI/SpriteMesh", "Mesh sprites"};
    NeedComponent<MeshRenderer>(*this).SetSharedMaterial(shared.Get());
    // A sprite that was set before creation, such as one from the described field, is shown here.
    if (sprite) Show();
}

void MeshSprite::SetSprite(Sprite* value) {
    sprite = value;
    kept = Sprite::keep(value);
    Show();
}

void MeshSprite::Show() {
    PropertyBlock block;
    if (sprite) block.SetTexture("_MainTex", sprite->texture.Get());
    // Null takes the block away, and with it the old texture.
    NeedComponent<MeshRenderer>(*this).SetPropertyBlock(sprite ? &block : nullptr);
    if (sprite) NeedComponent<MeshFilter>(*this).SetSharedMesh(MakeMesh(*sprite).Get());
}

} // namespace Client
