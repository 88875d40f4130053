/*
 * Draws the mesh of the layer's object with the land's material, and makes that same mesh its
 * collider. Prepare picks renderer, mesh and material for the current camera, and Draw uses just
 * these, so Prepare has to run before each Draw. If the object, its renderer, its mesh or the
 * shader is missing, material ends up null and Draw does nothing.
 */
#include "render/terrain/TerrainLayerMeshRendererCPU.h"

#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/physics/colliders/HeightFieldCollider.h"
#include "engine/physics/colliders/MeshCollider.h"
#include "render/modules/LayerBits.h"
#include "render/pipeline/passes/ForwardLight.h"
#include "render/pipeline/passes/ShaderConstants.h"

namespace SrpEngine::Terrain {

using Modules::LayerBits;

static Mesh* MeshOf(const SceneObject* object) {
    const auto* filter = object ? object->GetComponent<MeshFilter>() : nullptr;
    return filter ? filter->GetSharedMesh() : nullptr;
}

void TerrainLayerMeshRendererCPU::Prepare(PipelineContext& pipelineContext) {
    const SceneObject* object = IsDraw(pipelineContext) ? terrainLayer.GetLayerObject() : nullptr;
    renderer = object ? object->GetComponent<MeshRenderer>() : nullptr;
    mesh = renderer ? MeshOf(object) : nullptr;
    material = mesh ? GetOwnMaterial(pipelineContext) : nullptr;
    if (!material) return;
    // Reached only with a material at hand, so an object that can't be drawn as land keeps its own
    // renderer.
    if (renderer->GetEnabled()) LayerBits::LeaveOut(pipelineContext.choices.For(*renderer), RenderingLayerMask{~0u});
    if (std::exchange(isDirty, false)) TryUpdateTerrainCollider();
}

void TerrainLayerMeshRendererCPU::Draw(PipelineContext& pipelineContext) {
    if (!material) return;
    // One light probe sample at the object's position is enough here, as there is a single draw.
    // No depth pass came before, so depth is tested and written as usual.
    UpdateMaterialProperty(pipelineContext, renderer, true, false);
    pipelineContext.Record("TerrainLayer", [&](CommandBuffer& buffer) {
        buffer.DrawMesh(*mesh, renderer->transform->LocalToWorld(), *material, 0, material->FindPass(ShaderPassName::Forward),
                        &propertyBlock);
    });
}

void TerrainLayerMeshRendererCPU::TryUpdateTerrainCollider() {
    SceneObject* object = terrainLayer.GetLayerObject();
    Mesh* mesh = MeshOf(object);
    if (!mesh) return;
    // Another kind of renderer may have left a height field on the object, and feet would then
    // meet two grounds.
    DestroyNow(object->GetComponent<HeightFieldCollider>());
    auto* collider = object->GetOrAddComponent<MeshCollider>();
    if (collider->GetSharedMesh() != mesh) collider->SetSharedMesh(mesh);
}

void TerrainLayerMeshRendererCPU::UpdateLightmapMaterialProperty(const MeshRenderer* drawn) {
    // A decode of 0 makes SetLightmap use its default of 2.
    SetLightmap(drawn->lightmapIndex, drawn->lightmapScaleOffset, 0);
}

void TerrainLayerMeshRendererCPU::UpdateReflectionProbesMaterialProperty(PipelineContext&, const MeshRenderer* drawn) {
    ReflectionProbeUtility::SampleReflectionProbe(*drawn, propertyBlock);
}

} // namespace SrpEngine::Terrain
