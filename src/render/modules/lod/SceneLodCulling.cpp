#include "render/modules/lod/SceneLodCulling.h"

#include "engine/object/text/Format.h"
#include "render/modules/StaticSortingOrders.h"
#include "render/modules/pvs/SRPSceneOcclusionCulling.h"
#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/settings/LodSetting.h"
#include "render/pipeline/settings/PipelineOptimizeSetting.h"

namespace SrpEngine::LOD {

SceneLodCulling::SceneLodCulling(Modules::SceneThings& things, const SceneLODsData& data, SceneLodMeshPool& meshPool,
                                 const std::vector<int>& lightMapIndexOffsetMap)
    : data(&data), things(things), meshPool(meshPool), lightMapIndexOffsetMap(lightMapIndexOffsetMap) {}

SceneLodCulling::~SceneLodCulling() { SceneLodCulling::Dispose(); }

// Gathering.

bool SceneLodCulling::GatherRendererInfos(std::vector<Bounds>& boundsList) {
    if (!things.HasData()) return Fail("SRPSceneData丢失");
    rendererList.reserve(data->keyList.size());
    for (int index = 0; index < static_cast<int>(data->keyList.size()); ++index)
        if (!Gather(index, boundsList)) return false;
    return true;
}

bool SceneLodCulling::Gather(int index, std::vector<Bounds>& boundsList) {
    const size_t place = static_cast<size_t>(index);
    const int key = data->keyList[place];
    Transform* transform = nullptr;
    const int sceneIndex = things.GetTransform(key, transform);
    if (sceneIndex < 0) return Fail(Format("Transform结点数量对不上！请点击构建数据！ {0}", key));
    if (!transform) return true;
    auto* renderer = transform->GetComponent<MeshRenderer>();
    if (!renderer) return Fail(Format("MeshRenderer组件丢失！请点击构建数据！{0} {1}", transform->GetName(), key));
    auto* filter = transform->GetComponent<MeshFilter>();
    if (!filter) return Fail(Format("MeshFilter组件丢失！请点击构建数据！ {0}", key));
    if (place >= data->lightMapInfos.size()) return Fail(Format("LightMapInfos数量对不上！请点击构建数据！ {0}", key));
    if (!data->HasMeshInfo(index)) return Fail(Format("MeshInfos数量对不上！请点击构建数据！ {0}", key));
    const Material* material = renderer->GetSharedMaterial();
    if (!material) return Fail(Format("sharedMaterial为空！请点击构建数据！ {0}", transform->GetName())), true;
    const auto cheaper =
        std::ranges::find(data->materialInfos, material, [](const MaterialInfo& info) { return info.originalMaterial.Get(); });
    rendererList.emplace_back(sceneIndex, index, *filter, *renderer, data->lightMapInfos[place],
                              cheaper == data->materialInfos.end() ? nullptr : &*cheaper);
    boundsList.push_back(renderer->GetBounds());
    return true;
}

// What is decided.

void SceneLodCulling::SetDirty() {
    for (LODRenderer& renderer : rendererList)
        if (!renderer.IsInValid()) renderer.RevertAll();
}

void SceneLodCulling::Dispose() {
    RevertAllLodRendererVisibility();
    SceneLodCulling::SetDirty();
    auto& orders = Modules::StaticSortingOrders::Instance();
    for (const LODRenderer& renderer : rendererList) {
        orders.RemoveMaterial(renderer.GetMidMaterial());
        orders.RemoveMaterial(renderer.GetLowMaterial());
    }
    rendererList.clear();
}

bool SceneLodCulling::UpdateLodRendererVisibility(LODRenderer& renderer, bool active, bool isForceUpdateRendering) {
    if (renderer.IsInValid() || renderer.IsActive() == active) return false;
    renderer.SetActive(active, isForceUpdateRendering);
    return true;
}

bool SceneLodCulling::UpdateShadowCaster(LODRenderer& renderer, bool isShadowCaster) {
    return !renderer.IsInValid() && renderer.UpdateShadowCaster(isShadowCaster);
}

bool SceneLodCulling::UpdateLodRendererShaderLod(LODRenderer& renderer, int lodLevel) {
    return !renderer.IsInValid() && renderer.IsActive() && renderer.UpdateShaderLod(lodLevel);
}

// While a level is on its way, the best one that there is shows.
bool SceneLodCulling::UpdateLodRendererMeshLod(LODRenderer& renderer, int lodLevel) {
    if (renderer.IsInValid() || !renderer.IsActive()) return false;
    const Mesh* before = renderer.GetSharedMesh();
    if (renderer.GetLodLevel() == lodLevel && before) return false; // a bundle may have gone with its meshes
    SceneLodMeshPool::Found found;
    if (lodLevel > 0) {
        const SceneMeshInfo& info = data->GetMeshInfo(renderer.lodIndex);
        found = meshPool.TryGetMesh(info.key, lodLevel);
        if (found.level != lodLevel) meshPool.LoadMesh(info, lodLevel);
    }
    if (found.mesh)
        SetSharedMesh(renderer, found.mesh, found.level);
    else
        SetSharedMesh(renderer, renderer.GetOriginalMesh(), 0);
    return renderer.GetSharedMesh() != before;
}

void SceneLodCulling::RevertAllLodRendererVisibility() {
    for (LODRenderer& renderer : rendererList) UpdateLodRendererVisibility(renderer, true, false);
}

void SceneLodCulling::RevertAllLodRendererMeshLod() {
    for (LODRenderer& renderer : rendererList)
        if (!renderer.IsInValid()) SetSharedMesh(renderer, renderer.GetOriginalMesh(), 0);
}

void SceneLodCulling::SetSharedMesh(LODRenderer& renderer, Mesh* mesh, int lodLevel) const {
    const size_t reduced = static_cast<size_t>(lodLevel);
    renderer.SetSharedMesh(mesh, lodLevel,
                           reduced > 0 && reduced <= lightMapIndexOffsetMap.size() ? lightMapIndexOffsetMap[reduced - 1] : 0);
}

bool SceneLodCulling::TryLoadOrGetLodMesh(int loadIndex, int level, Mesh*& lodMesh) {
    lodMesh = nullptr;
    const SceneMeshInfo& info = data->GetMeshInfo(loadIndex);
    if (static_cast<size_t>(level) >= info.lods.size()) return false;
    lodMesh = meshPool.TryGetMesh(info.key, level).mesh;
    if (!lodMesh) meshPool.LoadMesh(info, level);
    return true;
}

// By the processor.

SceneLODCullingCPU::SceneLODCullingCPU(Modules::SceneThings& things, const SceneLODsData& data, SceneLodMeshPool& meshPool,
                                       const std::vector<int>& lightMapIndexOffsetMap)
    : SceneLodCulling(things, data, meshPool, lightMapIndexOffsetMap) {
    std::vector<Bounds> boundsList;
    if (!GatherRendererInfos(boundsList)) Dispose();
    sizes.SetBoxes(boundsList, 1);
}

void SceneLODCullingCPU::Culling(PipelineContext& pipelineContext) {
    if (rendererList.empty()) return;
    const CpuCullingSetting& setting = pipelineContext.lodSetting->cpuCullingSetting;
    sizes.Step({setting.minDistance, 1, useEvalute, setting.jobDelayFrame, setting.sync});
    size_t count = rendererList.size();
    if (!setting.sync && setting.updateSceneObjPerFrame > 0) count = std::min(count, static_cast<size_t>(setting.updateSceneObjPerFrame));
    for (; count > 0; --count) {
        LODRenderer& renderer = rendererList[curObjectIndex];
        if (!renderer.IsInValid() && renderer.IsSwitchedOn())
            Update(renderer, sizes[curObjectIndex], setting, pipelineContext.optimize->useForwardMidLod);
        curObjectIndex = (curObjectIndex + 1) % rendererList.size();
    }
}

void SceneLODCullingCPU::Update(LODRenderer& renderer, float size, const CpuCullingSetting& setting, bool hasMidShader) {
    const bool isInView = PVS::SRPSceneOcclusionCulling::IsOcclusionVisible(renderer.sceneIndex);
    renderer.SetInView(isInView);
    if (!isInView || size == Modules::BoxSizes::outOfView) return;
    const SceneMeshInfo& info = data->GetMeshInfo(renderer.lodIndex);
    const float distance = Maths::Distance(Cameras::GetCameraPosition(), renderer.GetPosition());
    const bool isHidden = distance > setting.minCullDistance && size < info.cullScreenSize * setting.cullMulFactor;
    renderer.SetActive(!isHidden, isHidden);
    if (isHidden) return;
    renderer.UseShaderMid(hasMidShader && distance > setting.minShaderMidDistance && size <= setting.shaderMidSize);
    const int level = info.CalculateLodLevel(size * setting.screenSizeMulFactor) + setting.levelOffset;
    UpdateLodRendererMeshLod(renderer, std::max(std::min(level, info.lodCount), 0));
    UpdateMaterial(renderer, size, distance, setting.materialSetting);
}

void SceneLODCullingCPU::UpdateMaterial(LODRenderer& renderer, float size, float distance, const MaterialSetting& setting) {
    if (!setting.openLowMaterial || distance <= setting.minDistance)
        renderer.RevertSharedMat();
    else if (size <= setting.lowScreenSize || distance > setting.maxLowDistance)
        renderer.SwitchLowMat();
    else if (size <= setting.midScreenSize || distance > setting.maxMidDistance)
        renderer.SwitchMidMat();
    else
        renderer.RevertSharedMat();
}

float SceneLodCullingFactor::GetLodCullingFactor(const Bounds& bounds, float distance) {
    const Vector3 size = bounds.GetSize();
    const float volume = size.x * size.y * size.z;
    const float distanceRate = distance < minSmallDistance ? smallDistanceRate
                               : distance < minMidDistance ? midDistanceRate
                               : distance < minBigDistance ? bigDistanceRate
                                                           : 1;
    const float meshRate = volume > maxBigMesh     ? bigMeshRate
                           : volume > maxMidMesh   ? midMeshRate
                           : volume > maxSmallMesh ? smallMeshRate
                                                   : 1;
    return GetRate(distanceRate, meshRate);
}

} // namespace SrpEngine::LOD
