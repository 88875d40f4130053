#pragma once

#include "render/terrain/TerrainLayerRenderer.h"

namespace SrpEngine::Terrain {

// Draws the patches in view without kernels, all in full detail, and those far away by cheaper passes.
class TerrainLayerRendererCPUInstance final : public TerrainLayerRenderer {
public:
    TerrainLayerRendererCPUInstance(TerrainLayer& layer, SRPTerrainData& data) : TerrainLayerRenderer(layer, data) {}

    void Prepare(PipelineContext& pipelineContext) override;
    void Draw(PipelineContext& pipelineContext) override;

private:
    Material* material = nullptr; // for this picture; null if nothing is drawn

    void PatchCull(const PipelineContext& pipelineContext);
};

} // namespace SrpEngine::Terrain
