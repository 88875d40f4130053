#pragma once

#include "engine/jobs/Jobs.h"
#include "render/terrain/TerrainLayerRenderer.h"

namespace SrpEngine::Terrain {

// Like `TerrainLayerRendererGPU`, but a job finds the patches in view and how much detail each has. Shaders have room for 4096 patches.
class TerrainLayerRendererCPU final : public TerrainLayerRenderer {
public:
    static bool HasRoomFor(const SRPTerrainData& data);

    TerrainLayerRendererCPU(TerrainLayer& layer, SRPTerrainData& data) : TerrainLayerRenderer(layer, data) {}
    ~TerrainLayerRendererCPU() override;

    void Prepare(PipelineContext& pipelineContext) override;
    void Draw(PipelineContext& pipelineContext) override;

private:
    struct VisiblePatch {
        int lodIndex = 0;
        bool isVisible = false;
    };

    Material* material = nullptr; // for this picture; null if nothing is drawn
    std::vector<VisiblePatch> visiblePatches;
    std::vector<int32_t> patchLodLevels;
    Ref<GraphicsBuffer> patchLodLevelBuffer;
    JobHandle culling; // writes the first list

    void StartCulling(const PipelineContext& pipelineContext);
    Vector3 CornerOf(size_t patch) const;
};

} // namespace SrpEngine::Terrain
