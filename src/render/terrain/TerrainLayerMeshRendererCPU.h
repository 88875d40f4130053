#pragma once

#include "render/terrain/TerrainLayerRenderer.h"

namespace SrpEngine::Terrain {

// Draws the mesh of the layer's object as ground. The object's renderer stands back meanwhile.
class TerrainLayerMeshRendererCPU final : public TerrainLayerRenderer {
public:
    TerrainLayerMeshRendererCPU(TerrainLayer& layer, SRPTerrainData& data) : TerrainLayerRenderer(layer, data) {}
    ~TerrainLayerMeshRendererCPU() override;

    void Draw(PipelineContext& pipelineContext) override;
    void TryUpdateTerrainCollider() override;

private:
    WeakRef<MeshRenderer> oldMeshRenderer;
    uint32_t oldRenderingLayerMask = 0;

    void UpdateLightmapMaterialProperty(const MeshRenderer* renderer) override;
    void UpdateReflectionProbesMaterialProperty(PipelineContext& pipelineContext, const MeshRenderer* renderer) override;
};

} // namespace SrpEngine::Terrain
