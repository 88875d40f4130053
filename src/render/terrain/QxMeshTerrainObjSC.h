#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/renderers/MeshRenderer.h"

namespace SrpEngine::Terrain {

// A note that the authors' tools leave on ground that was painted on a mesh.
class QxMeshTerrainObjSC final : public Component {
    ENGINE_TYPE(QxMeshTerrainObjSC, Component)

public:
    std::string ConvertType;
    Ref<Material> MeshTerrainMaterial;
    Ref<MeshFilter> MeshTerrainMesh;
};

} // namespace SrpEngine::Terrain
