#pragma once

#include "engine/graphics/geometry/Mesh.h"
#include "engine/graphics/renderers/Renderer.h"

namespace Engine {

// Gives a mesh to the renderer beside it.
class MeshFilter : public Component {
    ENGINE_TYPE(MeshFilter, Component)

public:
    Mesh* GetSharedMesh() const { return sharedMesh.Get(); }
    void SetSharedMesh(Mesh* mesh);
    Mesh* GetMesh(); // a copy that is this filter's own takes the place of a shared one
    void SetMesh(Mesh* mesh);

private:
    Ref<Mesh> sharedMesh;
    int ownMesh = 0; // its id; 0 while there is none

    void UseInRenderer(Mesh* mesh) const;
    void OnCreate() override { UseInRenderer(sharedMesh.Get()); }
    void OnDestroy() override { UseInRenderer(nullptr); }
};

class MeshRenderer : public Renderer {
    ENGINE_TYPE(MeshRenderer, Renderer)

private:
    friend class MeshFilter;
    Ref<Mesh> mesh; // of the filter

    void Use(Mesh* newMesh);
    void OnEnable() override;
    Bounds ComputeBounds() const override;
    int GetPartCount() const override { return mesh ? mesh->GetSubMeshCount() : 0; }
    Geometry GetGeometry(int part) override { return mesh->GetGeometry(part); }
};

} // namespace Engine
