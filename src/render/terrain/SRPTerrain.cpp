#include "render/terrain/SRPTerrain.h"

#include "render/terrain/Terrains.h"

namespace SrpEngine::Terrain {

ENGINE_DESCRIBE(SRPTerrain) { type.Field("terrainData", &SRPTerrain::terrainData); }

void SRPTerrain::SetDirty(bool isRefreshNow) {
    isDirty = true;
    if (isRefreshNow) TryRefresh();
}

void SRPTerrain::Dispose() {
    if (!actTerrainData) return;
    SRPEngine::RemoveAsset(*actTerrainData);
    actTerrainData->Dispose();
    actTerrainData = nullptr;
}

void SRPTerrain::TryRefresh() {
    if (!std::exchange(isDirty, false)) return;
    Dispose();
    if (!IsActiveAndEnabled() || !terrainData) return;
    actTerrainData = terrainData;
    actTerrainData->terrainObject = sceneObject;
    SRPEngine::AddAsset(*actTerrainData, true);
    actTerrainData->CreateAllTerrainLayerRenderers();
    actTerrainData->SpawnAllTerrainLayerDetails();
}

void SRPTerrain::OnEnable() {
    Terrains::Instance().AddTerrain(*this);
    SetDirty(true);
}

void SRPTerrain::OnFrame() {
    if (terrainData.Get() != actTerrainData.Get()) isDirty = true;
    TryRefresh();
}

void SRPTerrain::OnDisable() {
    Terrains::Instance().RemoveTerrain(*this);
    Dispose();
}

} // namespace SrpEngine::Terrain
