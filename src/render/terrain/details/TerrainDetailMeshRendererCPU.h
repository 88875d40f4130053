#pragma once

#include "render/terrain/details/TerrainDetailRenderer.h"

namespace SrpEngine::Terrain {

// For a few things: each is an object of the scene, which shows as long as the camera is near.
class TerrainDetailMeshRendererCPU final : public TerrainDetailRenderer {
public:
    TerrainDetailMeshRendererCPU(TerrainDetailObj& object, SRPTerrainData& data);
    ~TerrainDetailMeshRendererCPU() override;

    void Prepare(PipelineContext& pipelineContext) override;

private:
    static inline int Counter = 0; // of all that live
    const int id = ++Counter;      // looks at the distance in every frame of this number, so that they take turns
    int index = 0;
    std::vector<WeakRef<SceneObject>> detailSceneObjects;

    void CreateObjects();
    void DestroyObjects();
};

} // namespace SrpEngine::Terrain
