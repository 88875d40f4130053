/*
 * Turns the places of one kind of detail into instances of its prefab, which the scene's own
 * renderers draw. While isDirty is set and there is something to draw, Prepare gathers the places
 * and makes the objects anew. Otherwise it only shifts them with the ground and leaves far ones
 * out for the current camera. Entry i of detailSceneObjects belongs to entry i of places.matrices,
 * so both lists have to keep the same order.
 */
#include "render/terrain/details/TerrainDetailMeshRendererCPU.h"

#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/scene/Instantiate.h"
#include "render/modules/LayerBits.h"
#include "render/terrain/SRPTerrainData.h"
#include "render/terrain/TerrainSetting.h"

namespace SrpEngine::Terrain {

void TerrainDetailMeshRendererCPU::Prepare(PipelineContext& pipelineContext) {
    const DetailSetting& setting = pipelineContext.terrainSetting->detail;
    // While IsDraw says no, isDirty stays set and the objects are made by a later call.
    if (isDirty && IsDraw(pipelineContext)) {
        isDirty = false;
        GatherDetailInfo(setting.cpuSetting.densityCulling.tileSize);
        DestroyObjects();
        CreateObjects();
    }
    if (HasGroundMoved()) FollowGround();
    const Vector3 eye = pipelineContext.camera->transform->GetPosition();
    for (const WeakRef<SceneObject>& object : detailSceneObjects) {
        auto* renderer = object ? object->GetComponentInChildren<Renderer>(true) : nullptr;
        if (!renderer || !renderer->GetEnabled() || !renderer->sceneObject->IsActiveInHierarchy()) continue; // scripts may have removed it
        if (Maths::Distance(object->transform->GetPosition(), eye) > static_cast<float>(setting.instaningCullDistance))
            Modules::LayerBits::LeaveOut(pipelineContext.choices.For(*renderer), RenderingLayerMask{~0u});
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

void TerrainDetailMeshRendererCPU::FollowGround() {
    // std::exchange stores the new origin and yields the old one: from (10, 0, 0) to (12, 0, 0),
    // way is (2, 0, 0).
    const Vector3 now = detailObject.GetOrigin(), way = now - std::exchange(origin, now);
    for (size_t i = 0; i < detailSceneObjects.size(); ++i) {
        // Multiplied from the left, the shift is in world space and keeps rotation and scale.
        places.matrices[i] = Matrix4x4::Translate(way) * places.matrices[i];
        if (detailSceneObjects[i]) detailSceneObjects[i]->transform->SetPosition(places.matrices[i].GetPosition());
    }
}

void TerrainDetailMeshRendererCPU::DestroyObjects() {
    for (const WeakRef<SceneObject>& object : detailSceneObjects) Destroy(object.Get());
    detailSceneObjects.clear();
}

} // namespace SrpEngine::Terrain
