/*
 * Registers the component's three fields by name in the engine's type description; it has no
 * behaviour of its own.
 */
#include "render/terrain/QxMeshTerrainObjSC.h"

namespace SrpEngine::Terrain {

ENGINE_DESCRIBE(QxMeshTerrainObjSC) {
    type.Field("ConvertType", &QxMeshTerrainObjSC::ConvertType)
        .Field("MeshTerrainMaterial", &QxMeshTerrainObjSC::MeshTerrainMaterial)
        .Field("MeshTerrainMesh", &QxMeshTerrainObjSC::MeshTerrainMesh);
}

} // namespace SrpEngine::Terrain
