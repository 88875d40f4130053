#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/geometry/Mesh.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/scene/Camera.h"

namespace QxGame::Code {

using namespace Engine;

// Draws those of a group's things that are in view, all at once.
class GInstancing : public Behaviour {
    ENGINE_TYPE(GInstancing, Behaviour)

public:
    void SetUp(Mesh& drawn, Material& own, int lightmap); // whose keywords may change
    const Mesh* GetMesh() const { return mesh.Get(); }
    void Clear() { materix.clear(), lightmapOffset.clear(); }
    void Add(const MeshRenderer& visible);
    void Draw(Camera& camera); // into its next picture alone

private:
    Ref<Mesh> mesh;
    Ref<Material> material;
    int lightmapIndex = -1, layer = 0;
    std::vector<Matrix4x4> materix;
    std::vector<Vector4> lightmapOffset;
    PropertyBlock block;
};

} // namespace QxGame::Code
