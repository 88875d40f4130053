#pragma once

#include "engine/graphics/Material.h"
#include "render/terrain/Terrains.h"
#include "render/terrain/details/TerrainDetailLayer.h"

namespace SrpEngine::Terrain {

// Draws all things of one kind, from its birth to its end.
class TerrainDetailRenderer : public ITerrainDrawPass {
public:
    ~TerrainDetailRenderer() override;

    void BeginCollect(int count) { beginCollect = true, tileCount = count; } // with the next picture
    virtual std::span<const int> GetScreenTriangles() const { return {}; } // by parts of the screen, row by row; none if it does not count

protected:
    static constexpr size_t levelCount = 3;

    TerrainDetailObj& detailObject;
    SRPTerrainData& terrainData;
    bool beginCollect = false;
    int tileCount = 0;

    Ref<Material> material;
    std::array<Ref<Mesh>, levelCount> lodMeshs;
    std::array<int, levelCount> lodShaders{}, depthOnlyLodShaders{}; // passes; the latter -1 if there are none
    Bounds box;                                                      // of the first mesh
    TerrainDetailObj::Places places;

    TerrainDetailRenderer(TerrainDetailObj& object, SRPTerrainData& data);

    bool IsDraw(const PipelineContext& pipelineContext) const; // there is something to draw
    void GatherDetailInfo(int tileSize);
    void GatherLodInfo(bool useMeshLod, bool useMidShader, bool useLowShader);
    bool HasPreZPass(const PipelineContext& pipelineContext) const;

    // Runs draws that bend away from touches.
    template <class F> void RecordDraws(PipelineContext& pipelineContext, std::string_view name, bool usePreZPass, F&& draw) {
        UpdateMaterialProperty(usePreZPass);
        pipelineContext.Record(name, [&](CommandBuffer& buffer) {
            ApplyTouchEffect(buffer);
            draw(buffer);
            EndTouchEffect(buffer);
        });
    }

private:
    void UpdateMaterialProperty(bool usePreZPass);
    static void ApplyTouchEffect(CommandBuffer& commandBuffer);
    static void EndTouchEffect(CommandBuffer& commandBuffer);
};

} // namespace SrpEngine::Terrain
