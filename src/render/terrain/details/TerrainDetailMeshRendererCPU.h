#pragma once

#include "render/terrain/details/TerrainDetailRenderer.h"

namespace SrpEngine::Terrain {

// For kinds with only a few things. Each thing is an object of the scene, and shows to cameras that are near.
class TerrainDetailMeshRendererCPU final : public TerrainDetailRenderer {
public:
    TerrainDetailMeshRendererCPU(TerrainDetailObj& object, SRPTerrainData& data) : TerrainDetailRenderer(object, data) {}
    ~TerrainDetailMeshRendererCPU() override { DestroyObjects(); }

    void Prepare(PipelineContext& pipelineContext) override;

private:
    std::vector<WeakRef<SceneObject>> detailSceneObjects;

    void CreateObjects();
    void FollowGround();
    void DestroyObjects();
};

} // namespace SrpEngine::Terrain
