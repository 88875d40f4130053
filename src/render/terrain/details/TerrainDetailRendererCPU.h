#pragma once

#include "render/terrain/details/TerrainDetailCullings.h"
#include "render/terrain/details/TerrainDetailRenderer.h"

namespace SrpEngine::Terrain {

// Draws the things that a job found in view, without kernels. Equal things are drawn together.
class TerrainDetailRendererCPU final : public TerrainDetailRenderer, public ITerrainDetailObserver {
public:
    TerrainDetailRendererCPU(TerrainDetailObj& object, SRPTerrainData& data) : TerrainDetailRenderer(object, data) {}
    ~TerrainDetailRendererCPU() override;

    void SetDirty() override {} // stays as it was spawned
    void Prepare(PipelineContext& pipelineContext) override;
    void PreDraw(PipelineContext& pipelineContext) override;
    void Draw(PipelineContext& pipelineContext) override;
    bool CountTriangles(PipelineContext& pipelineContext, int tileCount) override;
    int OnCullingInvoke(std::span<const DetailView> views) override;

private:
    bool isPrepared = false;
    std::array<std::vector<Matrix4x4>, levelCount * levelCount> lodGroups; // by `DetailView::lodIndex`

    void DrawGroups(PipelineContext& pipelineContext, std::string_view name, bool isDepth);
};

} // namespace SrpEngine::Terrain
