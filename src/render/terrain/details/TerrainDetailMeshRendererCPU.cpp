#include "render/terrain/details/TerrainDetailMeshRendererCPU.h"

#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/scene/Instantiate.h"
#include "render/terrain/SRPTerrainData.h"
#include "render/terrain/TerrainSetting.h"

namespace SrpEngine::Terrain {

TerrainDetailMeshRendererCPU::TerrainDetailMeshRendererCPU(TerrainDetailObj& object, SRPTerrainData& data)
    : TerrainDetailRenderer(object, data) {}

TerrainDetailMeshRendererCPU::~TerrainDetailMeshRendererCPU() {
    --Counter;
    DestroyObjects();
}

void TerrainDetailMeshRendererCPU::Prepare(PipelineContext& pipelineContext) {
    const DetailSetting& setting = pipelineContext.terrainSetting->detail;
    if (isDirty && IsDraw(pipelineContext)) {
        isDirty = false;
        GatherDetailInfo(setting.cpuSetting.densityCulling.tileSize);
        DestroyObjects();
        CreateObjects();
        index = 0;
    }
    if (--index > 0) return;
    index = id;
    const Vector3 eye = pipelineContext.camera->transform->GetPosition();
    for (const WeakRef<SceneObject>& object : detailSceneObjects) {
        auto* renderer = object ? object->GetComponentInChildren<Renderer>(true) : nullptr;
        if (!renderer) continue; // scripts may have taken it
        const bool isNear = Maths::Distance(object->transform->GetPosition(), eye) <= static_cast<float>(setting.instaningCullDistance);
        renderer->renderingLayerMask = isNear ? 1 : 0;
    }
}

void TerrainDetailMeshRendererCPU::CreateObjects() {
    for (const Matrix4x4& place : places.matrices) {
        const Ref<SceneObject> object = Instantiate(detailObject.prefab, place.GetPosition(), place.GetRotation());
        object->transform->SetLocalScale(place.GetLossyScale());
        if (terrainData.terrainObject) object->transform->SetParent(terrainData.terrainObject->transform);
        detailSceneObjects.emplace_back(object.Get());
    }
}

void TerrainDetailMeshRendererCPU::DestroyObjects() {
    for (const WeakRef<SceneObject>& object : detailSceneObjects) Destroy(object.Get());
    detailSceneObjects.clear();
}

} // namespace SrpEngine::Terrain
