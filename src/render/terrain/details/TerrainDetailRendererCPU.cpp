/*
 * Draws visible things in instanced batches, sorted on the CPU by mesh level and shader level.
 * Prepare registers the places for culling, OnCullingInvoke sorts the resulting views into
 * lodGroups, and PreDraw and Draw read these groups. View i stands for places.matrices[i], so the
 * places may only change together with a new registration.
 */
#include "render/terrain/details/TerrainDetailRendererCPU.h"

#include "render/pipeline/cameras/Cameras.h"
#include "render/terrain/SRPTerrainData.h"
#include "render/terrain/TerrainSetting.h"

#include <cmath>

namespace SrpEngine::Terrain {

TerrainDetailRendererCPU::~TerrainDetailRendererCPU() { terrainData.terrainDetailCullings.RemoveDetailCulling(*this); }

void TerrainDetailRendererCPU::Prepare(PipelineContext& pipelineContext) {
    // Has to come before IsDraw, which judges by isDirty.
    isDirty |= HasGroundMoved();
    isPrepared = IsDraw(pipelineContext);
    // If nothing is to be drawn, the exchange is not reached and isDirty stays set for a later
    // call.
    if (!isPrepared || !std::exchange(isDirty, false)) return;
    const CpuSetting& setting = pipelineContext.terrainSetting->detail.cpuSetting;
    GatherDetailInfo(setting.densityCulling.tileSize);
    GatherLodInfo(setting.meshLod.useMeshLod, setting.shaderLod.useShaderLod, setting.shaderLod.useShaderLod);
    const Vector3 size = Maths::Scale(box.extents, detailObject.prefab->transform->GetLocalScale());
    // Takes the old places out first, so that they are not culled beside the new ones.
    terrainData.terrainDetailCullings.RemoveDetailCulling(*this);
    terrainData.terrainDetailCullings.AddDetailCulling(places.matrices, box, size, *this);
}

int TerrainDetailRendererCPU::OnCullingInvoke(std::span<const DetailView> views) {
    for (auto& group : lodGroups) group.clear();
    int cost = 0;
    for (size_t i = 0; i < views.size(); ++i)
        if (views[i].isVisible) lodGroups[views[i].lodIndex].push_back(places.matrices[i]), ++cost;
    return cost;
}

void TerrainDetailRendererCPU::PreDraw(PipelineContext& pipelineContext) {
    if (isPrepared && HasPreZPass(pipelineContext)) DrawGroups(pipelineContext, "TerrainDetailDraw(CPUDriven+PreZ)", true);
}

void TerrainDetailRendererCPU::Draw(PipelineContext& pipelineContext) {
    if (isPrepared) DrawGroups(pipelineContext, "TerrainDetail(CPUDriven)", false);
}

void TerrainDetailRendererCPU::DrawGroups(PipelineContext& pipelineContext, std::string_view name, bool isDepth) {
    RecordDraws(pipelineContext, name, isDepth, [&](CommandBuffer& buffer) {
        // The index is mesh level times 3 plus shader level: group 5 draws mesh 1 with the passes
        // of level 2.
        for (size_t i = 0; i < lodGroups.size(); ++i)
            ForEachPass(i % levelCount, isDepth, [&](int pass) {
                buffer.DrawMeshInstanced(*lodMeshs[i / levelCount], 0, *material, pass, lodGroups[i], &propertyBlock);
            });
    });
}

// Each thing counts at its root's place.
bool TerrainDetailRendererCPU::CountTriangles(PipelineContext&, int tileCount) {
    screenTriangles.assign(static_cast<size_t>(tileCount) * static_cast<size_t>(tileCount), 0);
    if (screenTriangles.empty() || !isPrepared) return true;
    const auto partOf = [&](float at) {
        // Maps -1..1 to a part: with 4 parts, 0.5 gives 3, and 1 gives 4, which is clamped to 3.
        // Things beyond the edge therefore count in the outermost parts.
        return std::clamp(Maths::ToInt(std::floor((at + 1) * static_cast<float>(tileCount) / 2)), 0, tileCount - 1);
    };
    for (size_t i = 0; i < lodGroups.size(); ++i)
        for (const Matrix4x4& place : lodGroups[i]) {
            const Vector3 onScreen = Cameras::GetVpMatrix().MultiplyPoint(place.GetPosition());
            screenTriangles[static_cast<size_t>(partOf(onScreen.x) + partOf(onScreen.y) * tileCount)] +=
                static_cast<int>(lodMeshs[i / levelCount]->GetIndexCount(0) / 3);
        }
    return true;
}

} // namespace SrpEngine::Terrain
