#pragma once

#include "render/terrain/details/TerrainDetailRenderer.h"

namespace SrpEngine::Terrain {

struct GpuSetting;

// Kernels find the things in view and how much detail each has; the card draws them in up to three batches, however many there are.
class TerrainDetailRendererGPU final : public TerrainDetailRenderer {
public:
    TerrainDetailRendererGPU(TerrainDetailObj& object, SRPTerrainData& data) : TerrainDetailRenderer(object, data) {}
    ~TerrainDetailRendererGPU() override { ClearCpBuffers(); }

    void Prepare(PipelineContext& pipelineContext) override;
    void PreDraw(PipelineContext& pipelineContext) override;
    void Draw(PipelineContext& pipelineContext) override;
    bool CountTriangles(PipelineContext& pipelineContext, int tileCount) override;

private:
    using Arguments = std::array<uint32_t, 5>; // indices, instances, first index, base vertex, 0

    bool isPrepared = false, isPacked = false;
    int count = 0, lodCount = 1;
    Ref<RenderTexture> objToWorldRWTex, objToWorldIndicesRWTex; // 16 numbers a thing; those in view, level after level
    Ref<GraphicsBuffer> objToWorldBuffer, bufferWithArgs, ownTilesPositionBuffer, lodVisibleCounterBuffer;

    // Levels that were never near enough cost the main camera no draw. The card reports them later; until then all are drawn.
    std::array<uint32_t, levelCount> lodVisibleCounters{};
    static inline std::vector<TerrainDetailRendererGPU*> waiting; // in the order of their questions' numbers
    static inline int lastQuestion = 0;
    int question = 0; // 0: none
    Vector3 lastEye;

    struct TriangleCount {
        int tileCount;
        bool isDone = false;
        std::vector<int> triangles;
    };
    std::shared_ptr<TriangleCount> triangleCount; // that the card works on

    void UpdateBuffers(const GpuSetting& setting);
    void ClearCpBuffers();
    void Cull(PipelineContext& pipelineContext);
    void AskForCounters(CommandBuffer& buffer);
    void ForgetCounters();
    static void OnRequestAsyncReadback(int question, const Readback& request);
    void DrawLevels(PipelineContext& pipelineContext, std::string_view name, bool isDepth);
    void AskForTriangles(PipelineContext& pipelineContext);
};

} // namespace SrpEngine::Terrain
