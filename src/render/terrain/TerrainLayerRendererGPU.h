#pragma once

#include "render/terrain/TerrainLayerRenderer.h"

namespace SrpEngine::Terrain {

// Kernels find the patches in view and how much detail each has; the card draws them in three batches, whatever the terrain's size.
class TerrainLayerRendererGPU final : public TerrainLayerRenderer {
public:
    TerrainLayerRendererGPU(TerrainLayer& layer, SRPTerrainData& data) : TerrainLayerRenderer(layer, data) {}
    ~TerrainLayerRendererGPU() override { ClearCpBuffers(); }

    void Prepare(PipelineContext& pipelineContext) override;
    void PreDraw(PipelineContext& pipelineContext) override;
    void Draw(PipelineContext& pipelineContext) override;
    void Release(PipelineContext& pipelineContext) override;

private:
    using Arguments = std::array<uint32_t, 5>; // indices, instances, first index, base vertex, 0

    Ref<GraphicsBuffer> patchBakeInfosBuffer;
    Ref<RenderTexture> patchLodLevelRWTex, patchIdsRWTex; // of each patch; of those in view, batch after batch
    std::array<Ref<GraphicsBuffer>, batchCount> bufferWithArgs;
    int patchCount = 0;
    Material* material = nullptr; // for this picture; null if nothing is drawn
    int depthShaderPass = -1;

    Mesh& MeshOf(size_t batch) const { return *patchLodMeshs[batch % patchLodMeshs.size()]; }
    void UpdateBuffers(const PatchSetting& setting);
    void ClearCpBuffers();
    void CullPatches(PipelineContext& pipelineContext);
    void DrawPatches(PipelineContext& pipelineContext, std::string_view name, int pass, bool usePreZPass);
};

} // namespace SrpEngine::Terrain
