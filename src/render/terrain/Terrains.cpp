/*
 * Leads all terrain renderers through the picture of each camera. At its start Execute prepares
 * every draw pass and then runs the culling passes; the pipeline calls PreDraw and Draw in
 * between, and at the end Execute lets the passes release what they hold. Step watches for a
 * change of settings and marks the terrains dirty. The lists hold bare pointers, so whatever is
 * added has to be removed before it is destroyed.
 */
#include "render/terrain/Terrains.h"

#include "render/pipeline/Executers.h"
#include "render/pipeline/RenderPipelineUtil.h"
#include "render/pipeline/VukRenderPipelineAsset.h"
#include "render/pipeline/passes/ShaderConstants.h"
#include "render/terrain/SRPTerrain.h"
#include "render/terrain/TerrainLayerRenderer.h"
#include "render/terrain/TerrainSetting.h"
#include "render/terrain/details/TerrainDetailRenderer.h"

namespace SrpEngine::Terrain {

ENGINE_DESCRIBE(Terrains) {}

void Terrains::Initialize() {
    // A second call does nothing, so this is registered only once until Dispose.
    if (std::exchange(isInitialized, true)) return;
    Executers::Instance().AddExecuter(*this);
    Analyze::RendererProfilerMgr::Instance().Register(*this);
}

void Terrains::Step() {
    const VukRenderPipelineAsset* asset = SRPEngine::GetPipelineAsset();
    pipeline.Check(!terrains.empty() && !asset, "[SRPTerrain]there is no land at this quality level, as it has no renderPipeline");
    // Each quality level may have settings of its own, by which the renderers are chosen.
    const TerrainSetting* setting = asset ? &asset->GetTerrainSetting() : settingInForce;
    // Compares addresses only; edits within the same settings reach the renderers through isDirty
    // in Execute. Without an asset, setting is settingInForce itself, so the terrains stay as they
    // are.
    if (std::exchange(settingInForce, setting) == setting) return;
    for (SRPTerrain* terrain : terrains) terrain->SetDirty(true);
}

// The loop relies on SetEnabled(false) taking the terrain out of the list by RemoveTerrain, and
// would not end otherwise.
void Terrains::Dispose() {
    if (!std::exchange(isInitialized, false)) return;
    while (!terrains.empty()) terrains.back()->SetEnabled(false); // the terrains that remain of the old scene must not build again
    Executers::Instance().RemoveExectuter(*this);
    Analyze::RendererProfilerMgr::Instance().UnRegister(*this);
}

template <class F> void Terrains::EachDrawPass(F call) const {
    for (TerrainDetailRenderer* renderer : detailRenderers) call(*renderer);
    for (TerrainLayerRenderer* renderer : layerRenderers) call(*renderer);
}

void Terrains::Execute(ProcessStep step, PipelineContext& pipelineContext) {
    if (pipelineContext.IsUICamera() || pipelineContext.IsUISceneCamera()) return;
    if (step == ProcessStep::CameraRenderBegin) {
        // The mark belongs to settings that cameras may share, so the first camera takes it back.
        // Each pass then keeps its own isDirty until it has caught up, which may be several
        // pictures later.
        if (std::exchange(pipelineContext.terrainSetting->isDirty, false)) EachDrawPass([](ITerrainDrawPass& pass) { pass.SetDirty(); });
        EachDrawPass([&](ITerrainDrawPass& pass) { pass.Prepare(pipelineContext); });
        pipelineContext.Run("TerrainCulling", PipelineContext::ProfilingLevel::Level3, [&] {
            for (ITerrainCullingPass* pass : cullingPasses) pass->Culling(pipelineContext);
        });
    } else if (step == ProcessStep::CamerRenderEnd)
        EachDrawPass([&](ITerrainDrawPass& pass) { pass.Release(pipelineContext); });
}

void Terrains::PreDraw(PipelineContext& pipelineContext) {
    pipelineContext.Guard("TerrainPreDraw", [&] { EachDrawPass([&](ITerrainDrawPass& pass) { pass.PreDraw(pipelineContext); }); });
}

void Terrains::Draw(PipelineContext& pipelineContext) {
    constexpr auto level = PipelineContext::ProfilingLevel::Level3;
    const auto drawDetails = [&](bool areTransparent) {
        pipelineContext.Run("TerrainDetailRenderer", level, [&] {
            for (TerrainDetailRenderer* renderer : detailRenderers)
                if (renderer->IsTransparent() == areTransparent) renderer->Draw(pipelineContext);
        });
    };
    drawDetails(false);
    pipelineContext.Run("TerrainLayerRenderer", level, [&] {
        for (TerrainLayerRenderer* renderer : layerRenderers) renderer->Draw(pipelineContext);
    });
    drawDetails(true); // the ground shows through them
    // Counts after everything is drawn, and only for the main camera, so that other cameras don't
    // mix into the result.
    if (isGathering && pipelineContext.IsMainCamera()) GatherTriangles(pipelineContext);
    const TerrainSetting& setting = *pipelineContext.terrainSetting;
    // Switches the keyword off again after the terrain, so that things drawn later don't inherit
    // it.
    if (setting.patch.usePreZPass || setting.detail.usePreZPass)
        RenderPipelineUtil::SetKeyword(pipelineContext, "OffAlphaTest(Off)", ShaderKeywordStrings::OffAlphaTest, false);
}

void Terrains::BeginGatherTriangles(int count) {
    tileCount = std::max(count, 0);
    isGathering = true;
    // A copy that shrinks as renderers finish, while detailRenderers stays whole for the sum.
    // Calling this during a count starts it over.
    counting = detailRenderers;
}

void Terrains::GatherTriangles(PipelineContext& pipelineContext) {
    // Renderers that report true are done and drop out; the rest are asked again in the main
    // camera's next picture. With no details at all, the count ends at once with zeros.
    std::erase_if(counting, [&](TerrainDetailRenderer* renderer) { return renderer->CountTriangles(pipelineContext, tileCount); });
    if (!counting.empty()) return;
    // A tileCount of 16 gives 256 sums. Until this line GetTriangles still returns the previous
    // count.
    totalScreenTriangles.assign(static_cast<size_t>(tileCount) * static_cast<size_t>(tileCount), 0);
    for (const TerrainDetailRenderer* renderer : detailRenderers) {
        const std::span<const int> triangles = renderer->GetScreenTriangles();
        // Adds only as far as both lists reach, so a renderer with fewer or more tiles can't be
        // read or written out of range.
        for (size_t i = 0; i < std::min(triangles.size(), totalScreenTriangles.size()); ++i) totalScreenTriangles[i] += triangles[i];
    }
    isGathering = false;
}

} // namespace SrpEngine::Terrain
