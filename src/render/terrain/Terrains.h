#pragma once

#include "core/SRPEngine.h"
#include "core/Singleton.h"
#include "render/pipeline/Lack.h"
#include "render/pipeline/PipelineContext.h"
#include "render/pipeline/RendererProfilerMgr.h"

namespace SrpEngine::Terrain {

class SRPTerrain;
class TerrainDetailRenderer;
class TerrainLayerRenderer;
class TerrainSetting;

// Draws a part of a terrain into the picture of each camera that looks at the scene. Don't add or remove any while a picture is drawn.
class ITerrainDrawPass {
public:
    virtual ~ITerrainDrawPass() = default;
    ITerrainDrawPass(const ITerrainDrawPass&) = delete;

    virtual void SetDirty() { isDirty = true; }
    virtual void Prepare(PipelineContext&) {} // before anything is drawn
    virtual void PreDraw(PipelineContext&) {} // depth, before all solid things
    virtual void Draw(PipelineContext&) {}    // after them
    virtual void Release(PipelineContext&) {} // the picture is finished

protected:
    bool isDirty = true; // settings or data have changed since it last took them
    PropertyBlock propertyBlock;

    ITerrainDrawPass() = default;
};

// Finds out which parts of a terrain are seen, before they are drawn.
class ITerrainCullingPass {
public:
    virtual void Culling(PipelineContext& pipelineContext) = 0;

protected:
    ~ITerrainCullingPass() = default;
};

// Draws all terrains, for all cameras except those of screens.
class Terrains final : public Singleton<Terrains>, public EngineModule, public IExecute, public Analyze::IRenderer {
    ENGINE_TYPE(Terrains, Singleton<Terrains>)

public:
    void Initialize() override;
    void Step() override;
    void Dispose() override; // switches the scenes' terrains off

    void AddTerrain(SRPTerrain& terrain) { Add(terrains, terrain); }
    void RemoveTerrain(const SRPTerrain& terrain) { std::erase(terrains, &terrain); }
    void AddDrawPass(TerrainLayerRenderer& renderer) { Add(layerRenderers, renderer); }
    void AddDrawPass(TerrainDetailRenderer& renderer) { Add(detailRenderers, renderer); }
    void RemoveDrawPass(const TerrainLayerRenderer& renderer) { std::erase(layerRenderers, &renderer); }
    void RemoveDrawPass(const TerrainDetailRenderer& renderer) { std::erase(detailRenderers, &renderer), std::erase(counting, &renderer); }
    void AddCullingPass(ITerrainCullingPass& pass) { Add(cullingPasses, pass); }
    void RemoveCullingPass(const ITerrainCullingPass& pass) { std::erase(cullingPasses, &pass); }

    // Called by the pipeline.
    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;
    void PreDraw(PipelineContext& pipelineContext);
    void Draw(PipelineContext& pipelineContext);

    // Counts the triangles of the details in each of `tileCount` x `tileCount` parts of the screen, in the main camera's next pictures.
    void BeginGatherTriangles(int tileCount) override;
    bool IsGatherCompleted() const override { return !isGathering; }
    const std::vector<int>& GetTriangles() const override { return totalScreenTriangles; }

private:
    bool isInitialized = false;
    Lack pipeline{&Debug::LogWarning};
    const TerrainSetting* settingInForce = nullptr; // only to compare
    std::vector<SRPTerrain*> terrains;
    std::vector<TerrainLayerRenderer*> layerRenderers;
    std::vector<TerrainDetailRenderer*> detailRenderers;
    std::vector<ITerrainCullingPass*> cullingPasses;

    bool isGathering = false;
    std::vector<TerrainDetailRenderer*> counting; // that have not finished yet
    int tileCount = 0;
    std::vector<int> totalScreenTriangles;

    template <class T> static void Add(std::vector<T*>& list, T& one) {
        if (!std::ranges::count(list, &one)) list.push_back(&one);
    }
    template <class F> void EachDrawPass(F call) const;
    void GatherTriangles(PipelineContext& pipelineContext);
};

} // namespace SrpEngine::Terrain
