/*
 * Connects a mesh filter with the renderer on the same object. The filter passes its mesh on when
 * it changes, and the renderer fetches it when enabled, so either may be added first.
 */
#include "engine/graphics/renderers/MeshRenderer.h"

#include "engine/graphics/scene/Frustum.h"

namespace Engine {

ENGINE_DESCRIBE(MeshFilter) { type.Field("sharedMesh", &MeshFilter::sharedMesh); }
ENGINE_DESCRIBE(MeshRenderer) {}

void MeshFilter::UseInRenderer(Mesh* mesh) const {
    if (auto* renderer = sceneObject ? GetComponent<MeshRenderer>() : nullptr) renderer->Use(mesh);
}

void MeshFilter::SetSharedMesh(Mesh* mesh) {
    sharedMesh = mesh;
    UseInRenderer(mesh);
}

Mesh* MeshFilter::GetMesh() {
    // A mesh set as shared has another id than the noted one, so it is copied once; later calls
    // return that copy.
    if (sharedMesh && ownMesh != sharedMesh->GetInstanceID()) {
        const Ref<Mesh> copy = New<Mesh>(*sharedMesh);
        copy->name += " (Instance)";
        SetMesh(copy.Get());
    }
    return sharedMesh.Get();
}

void MeshFilter::SetMesh(Mesh* mesh) {
    ownMesh = mesh ? mesh->GetInstanceID() : 0;
    SetSharedMesh(mesh);
}

void MeshRenderer::Use(Mesh* newMesh) {
    mesh = newMesh;
    BoundsFollow(newMesh);
}

void MeshRenderer::OnEnable() {
    // Must come first: it assigns the table slot in which `Use` notes the mesh.
    Renderer::OnEnable();
    const auto* filter = GetComponent<MeshFilter>();
    Use(filter ? filter->GetSharedMesh() : nullptr);
}

Bounds MeshRenderer::ComputeBounds() const {
    return mesh ? Move(mesh->GetBounds(), transform->LocalToWorld()) : Bounds{transform->GetPosition(), {}};
}

} // namespace Engine
