#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/RenderQueue.h"
#include "engine/graphics/pipeline/PassTags.h"
#include "render/terrain/Terrains.h"
#include "render/terrain/details/TerrainDetailLayer.h"

namespace SrpEngine::Terrain {

// Draws all things of one kind while it exists.
class TerrainDetailRenderer : public ITerrainDrawPass {
public:
    ~TerrainDetailRenderer() override;

    bool IsTransparent() const { return material && material->GetRenderQueue() > RenderQueue::lastOpaque; }

    // Counts triangles in `tileCount` x `tileCount` parts of the last picture. False if it takes longer: call again after the next one.
    virtual bool CountTriangles(PipelineContext&, int) { return true; }
    std::span<const int> GetScreenTriangles() const { return screenTriangles; } // row by row from the lower left; empty: it has none

protected:
    static constexpr size_t levelCount = 3;

    TerrainDetailObj& detailObject;
    SRPTerrainData& terrainData;
    std::vector<int> screenTriangles;

    Ref<Material> material;
    std::array<Ref<Mesh>, levelCount> lodMeshs;
    std::array<size_t, levelCount> shaderLevels{}; // whose passes draw each level
    Bounds box;                                    // of the first mesh
    TerrainDetailObj::Places places;
    Vector3 origin; // from which they were found

    TerrainDetailRenderer(TerrainDetailObj& object, SRPTerrainData& data);

    bool IsDraw(const PipelineContext& pipelineContext) const; // there is something to draw
    bool HasGroundMoved() const { return detailObject.GetOrigin() != origin; }
    void GatherDetailInfo(int tileSize);
    void GatherLodInfo(bool useMeshLod, bool useMidShader, bool useLowShader);
    bool HasPreZPass(const PipelineContext& pipelineContext) const;

    // Calls `draw` with each pass of a level. They are found anew for each picture, as others are in force at another quality.
    template <class F> void ForEachPass(size_t level, bool isDepth, F&& draw) const {
        if (Shader* shader = material->GetShader()) FindTags(level, isDepth).ForEachPass(*shader, [&](int pass, uint32_t) { draw(pass); });
    }

    // Records draws in which blades bend away from touches.
    template <class F> void RecordDraws(PipelineContext& pipelineContext, std::string_view name, bool isDepth, F&& draw) {
        UpdateMaterialProperty(!isDepth && HasPreZPass(pipelineContext));
        pipelineContext.Record(name, [&](CommandBuffer& buffer) {
            ApplyTouchEffect(buffer);
            draw(buffer);
            EndTouchEffect(buffer);
        });
    }

private:
    PassTags FindTags(size_t level, bool isDepth) const;
    void UpdateMaterialProperty(bool usePreZPass);
    static void ApplyTouchEffect(CommandBuffer& commandBuffer);
    static void EndTouchEffect(CommandBuffer& commandBuffer);
};

} // namespace SrpEngine::Terrain
