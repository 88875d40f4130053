#pragma once

#include "render/terrain/TerrainLayerRenderer.h"

namespace SrpEngine::Terrain {

// Without kernels: draws the patches in view before the camera, all in full detail, far ones by cheaper passes.
class TerrainLayerRendererCPUInstance final : public TerrainLayerRenderer {
public:
    TerrainLayerRendererCPUInstance(TerrainLayer& layer, SRPTerrainData& data) : TerrainLayerRenderer(layer, data) {}

    void Prepare(PipelineContext& pipelineContext) override;
    void Draw(PipelineContext& pipelineContext) override;

private:
    struct Batch { // of patches that are about as far away
        std::vector<Matrix4x4> matrices;
        std::vector<Vector3> corners;
    };

    Material* material = nullptr; // of this picture; none if nothing is drawn
    int columns = 0, rows = 0;
    std::vector<Vector2> patchHeights; // lowest and highest, row by row
    std::array<Batch, batchCount> batches;

    void PatchCull(const PipelineContext& pipelineContext);
};

} // namespace SrpEngine::Terrain
