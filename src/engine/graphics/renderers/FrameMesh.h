#pragma once

#include "engine/graphics/geometry/Mesh.h"
#include "engine/graphics/renderers/Renderer.h"

namespace Engine {

// A mesh that is drawn in this frame alone, without an object of the scene.
class FrameMesh : public Renderer {
    ENGINE_TYPE(FrameMesh, Renderer)

public:
    Ref<Mesh> mesh;
    int subMesh = 0;
    std::vector<Matrix4x4> matrices; // one an instance
    using Renderer::layer;
    using Renderer::onlyCamera;

    // Returns the new one, so that callers can set the rest.
    static FrameMesh& Add(Mesh& mesh, int subMesh, Material& material, std::span<const Matrix4x4> matrices);
    static void EndFrame();

private:
    Bounds ComputeBounds() const override;
    Geometry GetGeometry(int) override { return mesh ? mesh->GetGeometry(subMesh) : Geometry(); }
    std::span<const Matrix4x4> GetDrawMatrices() const override { return matrices; }
};

} // namespace Engine
