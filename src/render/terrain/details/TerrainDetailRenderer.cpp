#include "render/terrain/details/TerrainDetailRenderer.h"

#include "engine/graphics/renderers/MeshRenderer.h"

namespace SrpEngine::Terrain {

TerrainDetailRenderer::TerrainDetailRenderer(TerrainDetailObj& object, SRPTerrainData& data) : detailObject(object), terrainData(data) {
    Terrains::Instance().AddDrawPass(*this);
}

TerrainDetailRenderer::~TerrainDetailRenderer() { Terrains::Instance().RemoveDrawPass(*this); }

bool TerrainDetailRenderer::CheckValid() const {
    if (detailObject.positions.empty() || !detailObject.prefab) return false;
    const auto* renderer = detailObject.prefab->GetComponentInChildren<MeshRenderer>(true);
    const auto* filter = renderer ? renderer->GetComponent<MeshFilter>() : nullptr;
    return filter && filter->GetSharedMesh() && renderer->GetSharedMaterial();
}

} // namespace SrpEngine::Terrain
