#include "render/terrain/details/TerrainDetailLayer.h"

namespace SrpEngine::Terrain {

ENGINE_DESCRIBE(TerrainDetailObj) {
    type.Field("prefab", &TerrainDetailObj::prefab)
        .Field("meshLod1", &TerrainDetailObj::meshLod1)
        .Field("meshLod2", &TerrainDetailObj::meshLod2)
        .Field("positions", &TerrainDetailObj::positions)
        .Field("rotaionsOffsetY", &TerrainDetailObj::rotaionsOffsetY)
        .Field("scales", &TerrainDetailObj::scales)
        .Field("flags", &TerrainDetailObj::flags)
        .Field("needNormal", &TerrainDetailObj::needNormal)
        .Field("bakeShadowColor", &TerrainDetailObj::bakeShadowColor);
}

ENGINE_DESCRIBE(TerrainDetailLayer) {
    type.Field("detailObjs", &TerrainDetailLayer::detailObjs).Field("layerDrivenType", &TerrainDetailLayer::layerDrivenType);
}

void TerrainDetailLayer::SpawnTerrainLayerDetails(SRPTerrainData&) {}
void TerrainDetailLayer::DelTerrainLayerDetails() {}
void TerrainDetailLayer::SetDetailObjectDirty() {}

} // namespace SrpEngine::Terrain
