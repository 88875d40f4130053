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
    Material* material = nullptr; // of this picture; none if nothing is drawn

    void PatchCull(const PipelineContext& pipelineContext);
};

} // namespace SrpEngine::Terrain
