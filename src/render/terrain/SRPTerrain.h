#pragma once

#include "render/terrain/SRPTerrainData.h"

namespace SrpEngine::Terrain {

// Shows land, which extends from its object's place to the right and forwards.
class SRPTerrain final : public Behaviour {
    ENGINE_TYPE(SRPTerrain, Behaviour)

public:
    Ref<SRPTerrainData> terrainData; // another one is shown from the next frame on

    void SetDirty(bool isRefreshNow); // builds everything again, in the next frame at the latest

private:
    Ref<SRPTerrainData> actTerrainData; // what is shown
    bool isDirty = false;

    void TryRefresh();
    void Dispose();
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;
    void OnDestroy() override { Dispose(); }
};

} // namespace SrpEngine::Terrain
