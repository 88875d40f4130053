/*
 * Puts one set of terrain data on show and takes it off again. A change only raises `isDirty`;
 * `TryRefresh` then tears down what is shown and builds it anew, at once or in `OnFrame`.
 */
#include "render/terrain/SRPTerrain.h"

#include "render/terrain/Terrains.h"

namespace SrpEngine::Terrain {

ENGINE_DESCRIBE(SRPTerrain) { type.Field("terrainData", &SRPTerrain::terrainData); }

void SRPTerrain::SetDirty(bool isRefreshNow) {
    isDirty = true;
    if (isRefreshNow) TryRefresh();
}

void SRPTerrain::Dispose() {
    const Ref<SRPTerrainData> shown = std::exchange(actTerrainData, nullptr);
    if (!shown || shown->terrainObject != sceneObject) return; // another scene shows it by now
    SRPEngine::RemoveAsset(*shown);
    shown->Dispose();
    shown->terrainObject = nullptr;
}

void SRPTerrain::TryRefresh() {
    // Clears the flag first, so that a terrain without data isn't torn down again each frame.
    if (!std::exchange(isDirty, false)) return;
    Dispose();
    if (!IsAwake() || !terrainData) return;
    actTerrainData = terrainData;
    if (actTerrainData->terrainObject) actTerrainData->Dispose(); // by another scene
    actTerrainData->SetTerrainObject(*sceneObject);
    SRPEngine::AddAsset(*actTerrainData, true);
    actTerrainData->CreateAllTerrainLayerRenderers();
    actTerrainData->SpawnAllTerrainLayerDetails();
}

void SRPTerrain::OnEnable() {
    Terrains::Instance().AddTerrain(*this);
    SetDirty(true);
}

void SRPTerrain::OnFrame() {
    // An empty `terrainObject` means that another user of the same data has let go of them, so
    // they are built here again.
    if (terrainData.Get() != actTerrainData.Get() || (terrainData && !terrainData->terrainObject)) isDirty = true;
    TryRefresh();
}

void SRPTerrain::OnDisable() {
    Terrains::Instance().RemoveTerrain(*this);
    Dispose();
}

} // namespace SrpEngine::Terrain
