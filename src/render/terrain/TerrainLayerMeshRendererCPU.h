#pragma once

#include "render/terrain/TerrainLayerRenderer.h"

namespace SrpEngine::Terrain {

// Draws the mesh of the layer's object as ground. Cameras that see this leave out the object's own renderer.
class TerrainLayerMeshRendererCPU final : public TerrainLayerRenderer {
public:
    TerrainLayerMeshRendererCPU(TerrainLayer& layer, SRPTerrainData& data) : TerrainLayerRenderer(layer, data) {}

    void Prepare(PipelineContext& pipelineContext) override;
    void Draw(PipelineContext& pipelineContext) override;
    void TryUpdateTerrainCollider() override;

private:
    // For this picture. Without a material nothing is drawn.
    MeshRenderer* renderer = nullptr;
    Mesh* mesh = nullptr;
    Material* material = nullptr;

    void UpdateLightmapMaterialProperty(const MeshRenderer* drawn) override;
    void UpdateReflectionProbesMaterialProperty(PipelineContext& pipelineContext, const MeshRenderer* drawn) override;
};

} // namespace SrpEngine::Terrain
