/*
 * Pairs a scene's things with their LOD data, swaps their meshes, and holds the variant that
 * decides on the processor. Gathering fills `rendererList` and the boxes in step, so one index
 * serves both, while each renderer carries its LOD index for lookups in the data. Each frame that
 * variant measures the boxes, then goes through the whole list for view and activity and through a
 * moving part of it for detail.
 */
#include "render/modules/lod/SceneLodCulling.h"

#include "engine/object/text/Format.h"
#include "render/modules/pvs/SRPSceneOcclusionCulling.h"
#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/settings/LodSetting.h"
#include "render/pipeline/settings/PipelineOptimizeSetting.h"

namespace SrpEngine::LOD {

// The things, the mesh pool and the offset map are kept as references and must outlive this
// object.
SceneLodCulling::SceneLodCulling(Modules::SceneThings& things, const SceneLODsData& data, SceneLodMeshPool& meshPool,
                                 const std::vector<int>& lightMapIndexOffsetMap)
    : data(&data), things(things), meshPool(meshPool), lightMapIndexOffsetMap(lightMapIndexOffsetMap) {}

// Collecting the renderers.

bool SceneLodCulling::GatherRendererInfos(std::vector<Bounds>& boundsList) {
    if (!things.HasData()) return Fail("SRPSceneData丢失");
    rendererList.reserve(data->keyList.size());
    for (int index = 0; index < static_cast<int>(data->keyList.size()); ++index)
        if (!Gather(index, boundsList)) return false;
    return true;
}

// False stops the whole gathering. True may also mean that the thing was left out, so places in
// `rendererList` can lie below LOD indices.
bool SceneLodCulling::Gather(int index, std::vector<Bounds>& boundsList) {
    const size_t place = static_cast<size_t>(index);
    const int key = data->keyList[place];
    Transform* transform = nullptr;
    const int sceneIndex = things.GetTransform(key, transform);
    if (sceneIndex < 0) return Fail(Format("Transform结点数量对不上！请点击构建数据！ {0}", key));
    // Known to the data but gone from the scene: no error, though a missing wall makes HasGap true
    // from now on.
    if (!transform) {
        isWallGone |= things.IsWall(key);
        return true;
    }
    auto* renderer = transform->GetComponent<MeshRenderer>();
    if (!renderer) return Fail(Format("MeshRenderer组件丢失！请点击构建数据！{0} {1}", transform->GetName(), key));
    auto* filter = transform->GetComponent<MeshFilter>();
    if (!filter) return Fail(Format("MeshFilter组件丢失！请点击构建数据！ {0}", key));
    if (place >= data->lightMapInfos.size()) return Fail(Format("LightMapInfos数量对不上！请点击构建数据！ {0}", key));
    if (!data->HasMeshInfo(index)) return Fail(Format("MeshInfos数量对不上！请点击构建数据！ {0}", key));
    const Material* material = renderer->GetSharedMaterial();
    // The comma turns the failure into true: a thing without material is left out, but gathering
    // goes on.
    if (!material) return Fail(Format("sharedMaterial为空！请点击构建数据！ {0}", transform->GetName())), true;
    const auto cheaper =
        std::ranges::find(data->materialInfos, material, [](const MaterialInfo& info) { return info.originalMaterial.Get(); });
    rendererList.emplace_back(sceneIndex, index, *filter, *renderer, things.GetPlace(key), things.IsWall(key), data->lightMapInfos[place],
                              cheaper == data->materialInfos.end() ? nullptr : &*cheaper);
    boundsList.push_back(renderer->GetBounds());
    return true;
}

bool SceneLodCulling::HasGap(const Camera& camera) const {
    return isWallGone || std::ranges::any_of(rendererList, [&](const LODRenderer& renderer) { return renderer.HidesLess(camera); });
}

// Applying what was decided.

void SceneLodCulling::SetDirty() {
    for (LODRenderer& renderer : rendererList) renderer.RevertAll();
}

// While a level is loading, the best loaded one shows.
bool SceneLodCulling::UpdateLodRendererMeshLod(LODRenderer& renderer, int lodLevel) {
    if (renderer.GetLodLevel() == lodLevel) return false;
    const Mesh* before = renderer.GetSharedMesh();
    SceneLodMeshPool::Found found;
    if (lodLevel > 0) {
        const SceneMeshInfo& info = data->GetMeshInfo(renderer.lodIndex);
        found = meshPool.TryGetMesh(info.key, lodLevel);
        // Also asked for when a substitute was found, so that the wanted level can replace it
        // later.
        if (found.level != lodLevel) meshPool.LoadMesh(info, lodLevel);
    }
    // The offset map begins at level 1, so level 2 reads its entry 1. No mesh (-1), level 0 and
    // levels past the map's end get offset 0.
    const size_t reduced = static_cast<size_t>(std::max(found.level, 0));
    renderer.SetSharedMesh(found.mesh, found.level,
                           reduced > 0 && reduced <= lightMapIndexOffsetMap.size() ? lightMapIndexOffsetMap[reduced - 1] : 0);
    // Compares the meshes shown, so a call that merely starts a load counts as no change and uses
    // up no budget.
    return renderer.GetSharedMesh() != before;
}

bool SceneLodCulling::TryLoadOrGetLodMesh(int loadIndex, int level, Mesh*& lodMesh) {
    lodMesh = nullptr;
    const SceneMeshInfo& info = data->GetMeshInfo(loadIndex);
    if (static_cast<size_t>(level) >= info.lods.size()) return false;
    // This may be another level than the one asked for. Null with a true return means that the
    // caller has to ask again.
    lodMesh = meshPool.TryGetMesh(info.key, level).mesh;
    if (!lodMesh) meshPool.LoadMesh(info, level);
    return true;
}

// Culling by the processor.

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
    const bool hasJumped = Cameras::HasMainCameraJumped(), isWhole = hasJumped || setting.sync || setting.updateSceneObjPerFrame <= 0;
    // After a jump the old sizes are useless, so the step gets no delay and waits for new ones.
    sizes.Step({setting.minDistance, 1, useEvalute, hasJumped ? 0 : setting.jobDelayFrame, setting.sync || hasJumped});
    // With 1000 things and 300 a frame, the detailed part starts at 0, 300, 600 and 900; the last
    // one wraps round, and the next starts at 200. A jump, `sync` or a limit of 0 or less covers
    // the whole list.
    const size_t count = rendererList.size(),
                 detailed = isWhole ? count : std::min(count, static_cast<size_t>(setting.updateSceneObjPerFrame));
    for (size_t i = 0; i < count; ++i) {
        const size_t index = (curObjectIndex + i) % count;
        LODRenderer& renderer = rendererList[index];
        if (!renderer.IsAsKnown()) continue;
        // View and activity come before detail, which skips what is out of view or inactive.
        renderer.SetInView(PVS::SRPSceneOcclusionCulling::IsOcclusionVisible(*renderer.GetFilter()->sceneObject, renderer.sceneIndex));
        UpdateActive(renderer, sizes[index], data->GetMeshInfo(renderer.lodIndex).cullScreenSize, setting);
        if (i < detailed) UpdateDetail(renderer, sizes[index], setting, pipelineContext.optimize->useForwardMidLod);
        renderer.Choose(pipelineContext.choices);
    }
    curObjectIndex = (curObjectIndex + detailed) % count;
}

void SceneLODCullingCPU::UpdateActive(LODRenderer& renderer, float size, float cullScreenSize, const CpuCullingSetting& setting) {
    if (size == Modules::BoxSizes::outOfView) return; // it stays as it was
    const float distance = Maths::Distance(Cameras::GetCameraPosition(), renderer.GetPosition());
    // Near things stay active however small. Farther off, a limit of 0.02 with a factor of 1.5
    // hides what is below 0.03.
    renderer.SetActive(distance <= setting.minCullDistance || size >= cullScreenSize * setting.cullMulFactor);
}

void SceneLODCullingCPU::UpdateDetail(LODRenderer& renderer, float size, const CpuCullingSetting& setting, bool hasMidShader) {
    if (size == Modules::BoxSizes::outOfView || !renderer.IsActive() || !renderer.IsInView()) return;
    const SceneMeshInfo& info = data->GetMeshInfo(renderer.lodIndex);
    const float distance = Maths::Distance(Cameras::GetCameraPosition(), renderer.GetPosition());
    renderer.UseShaderMid(hasMidShader && distance > setting.minShaderMidDistance && size <= setting.shaderMidSize);
    const int level = info.CalculateLodLevel(size * setting.screenSizeMulFactor) + setting.levelOffset;
    // The offset may lead outside the mesh's levels: with two reduced ones, 2 + 1 becomes 2 and 0
    // - 1 becomes 0.
    UpdateLodRendererMeshLod(renderer, std::max(std::min(level, info.lodCount), 0));
    UpdateMaterial(renderer, size, distance, setting.materialSetting);
}

// Beyond the least distance, either a small size or a great distance is enough for a cheaper
// material. Low is tested before mid, and the last branch gives the original back to a thing that
// has come nearer.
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

// Volume 75 at distance 50 gives 0.2 + 0.5 = 0.7. A volume up to 40 or a distance from 100 on has
// rate 1, and the sum is capped at 1, so such things keep everything.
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
