#include "render/terrain/TerrainLayerMeshRendererCPU.h"

#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/physics/colliders/HeightFieldCollider.h"
#include "engine/physics/colliders/MeshCollider.h"
#include "render/pipeline/passes/ForwardLight.h"
#include "render/pipeline/passes/ShaderConstants.h"

namespace SrpEngine::Terrain {

TerrainLayerMeshRendererCPU::~TerrainLayerMeshRendererCPU() {
    if (oldMeshRenderer) oldMeshRenderer->renderingLayerMask = oldRenderingLayerMask;
}

static Mesh* MeshOf(const SceneObject* object) {
    const auto* filter = object ? object->GetComponent<MeshFilter>() : nullptr;
    return filter ? filter->GetSharedMesh() : nullptr;
}

void TerrainLayerMeshRendererCPU::Draw(PipelineContext& pipelineContext) {
    const SceneObject* object = terrainLayer.GetLayerObject();
    auto* renderer = object && object->IsActiveInHierarchy() ? object->GetComponent<MeshRenderer>() : nullptr;
    Mesh* mesh = renderer ? MeshOf(object) : nullptr;
    Material* material = mesh ? GetOwnMaterial(pipelineContext) : nullptr;
    if (!material) return;
    if (!oldMeshRenderer && renderer->renderingLayerMask) {
        oldMeshRenderer = renderer;
        oldRenderingLayerMask = renderer->renderingLayerMask;
    }
    renderer->renderingLayerMask = 0;
    if (std::exchange(isDirty, false)) TryUpdateTerrainCollider();
    UpdateMaterialProperty(pipelineContext, renderer, true, false);
    pipelineContext.Record("TerrainLayer", [&](CommandBuffer& buffer) {
        buffer.DrawMesh(*mesh, object->transform->LocalToWorld(), *material, 0, material->FindPass(ShaderPassName::Forward),
                        &propertyBlock);
    });
}

void TerrainLayerMeshRendererCPU::TryUpdateTerrainCollider() {
    SceneObject* object = terrainLayer.GetLayerObject();
    Mesh* mesh = MeshOf(object);
    if (!mesh) return;
    DestroyNow(object->GetComponent<HeightFieldCollider>());
    auto* collider = object->GetOrAddComponent<MeshCollider>();
    if (collider->GetSharedMesh() != mesh) collider->SetSharedMesh(mesh);
}

void TerrainLayerMeshRendererCPU::UpdateLightmapMaterialProperty(const MeshRenderer* renderer) {
    SetLightmap(renderer->lightmapIndex, renderer->lightmapScaleOffset, 0);
}

void TerrainLayerMeshRendererCPU::UpdateReflectionProbesMaterialProperty(PipelineContext&, const MeshRenderer* renderer) {
    ReflectionProbeUtility::SampleReflectionProbe(*renderer, propertyBlock);
}

} // namespace SrpEngine::Terrain
