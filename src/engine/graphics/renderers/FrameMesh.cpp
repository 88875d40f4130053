/*
 * Pools renderers for meshes that are drawn without a scene object. `Add` fills the next pooled
 * one and enters it into the renderer table by calling `OnEnable` itself. `EndFrame` takes those
 * in use out again and drops their references, while the renderers stay in the pool for later
 * frames.
 */
#include "engine/graphics/renderers/FrameMesh.h"

#include "engine/graphics/scene/Frustum.h"
#include "engine/object/ForGood.h"

namespace Engine {

ENGINE_DESCRIBE(FrameMesh) {}

// Kept for reuse; the first `used` ones belong to this frame.
static auto& meshes = ForGood<std::vector<Ref<FrameMesh>>>();
static size_t used = 0;

FrameMesh& FrameMesh::Add(Mesh& mesh, int subMesh, Material& material, std::span<const Matrix4x4> matrices) {
    if (used == meshes.size()) meshes.push_back(New<FrameMesh>());
    FrameMesh& added = *meshes[used++];
    added.mesh = &mesh;
    added.subMesh = subMesh;
    added.matrices.assign(matrices.begin(), matrices.end());
    added.SetSharedMaterial(&material);
    added.OnEnable();
    return added;
}

void FrameMesh::EndFrame() {
    for (; used > 0; --used) {
        FrameMesh& gone = *meshes[used - 1];
        gone.OnDisable();
        gone.mesh = nullptr;
        gone.SetSharedMaterial(nullptr);
        gone.SetPropertyBlock(nullptr);
    }
}

Bounds FrameMesh::ComputeBounds() const {
    if (!mesh || matrices.empty()) return {};
    // Starts with the first instance, so that nothing but the instances widens the box.
    Bounds box = Move(mesh->GetBounds(), matrices[0]);
    for (const Matrix4x4& matrix : matrices) box.Encapsulate(Move(mesh->GetBounds(), matrix));
    return box;
}

} // namespace Engine
