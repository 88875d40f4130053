#pragma once

#include "engine/graphics/geometry/Mesh.h"
#include "render/pipeline/Lack.h"
#include "render/terrain/SRPTerrainData.h"
#include "render/terrain/Terrains.h"

namespace Engine {
class HeightFieldCollider;
class MeshRenderer;
} // namespace Engine

namespace SrpEngine::Terrain {

struct PatchSetting;

// Draws a layer of the ground while it exists.
class TerrainLayerRenderer : public ITerrainDrawPass {
public:
    ~TerrainLayerRenderer() override;

    // Updates the collider for feet and rays, if the data have changed.
    virtual void TryUpdateTerrainCollider();

    // Keywords of shaders for land, by which they find the place of a patch: in what kernels wrote, or by that of its draw.
    static inline const PropertyName byKernels = "INDIRECT", byDraw = TerrainKeyword::KEYWORD_ENABLE_TERRAIN_CBUFFER;
    static bool Knows(const Material& material, PropertyName way);

    // Returns a flat grid of `resolution` x `resolution` cells that begins at its corner.
    // Its colours tell the shader which vertices lie on which border.
    static Ref<Mesh> GetPatchMesh(int size, int resolution, bool isCache);

protected:
    static constexpr int batchCount = 3; // levels of detail

    SRPTerrainData& terrainData;
    TerrainLayer& terrainLayer;

    std::vector<Ref<Mesh>> patchLodMeshs; // 1 to 3, used in turn
    int meshLodCount = 1;
    std::array<Vector4, TerrainCore::MaxPatchMeshLodCount> meshLodSettings; // level, distance, height

    // Patches that are drawn together, for renderers that find them without kernels.
    struct Batch {
        std::vector<Matrix4x4> matrices;
        std::vector<Vector3> corners;

        void Clear() { matrices.clear(), corners.clear(); }
        void Add(const Vector3& corner) { matrices.push_back(Matrix4x4::Translate(corner)), corners.push_back(corner); }
    };
    std::array<Batch, batchCount> batches;
    std::vector<Vector2> patchHeights; // lowest and highest, row by row

    TerrainLayerRenderer(TerrainLayer& layer, SRPTerrainData& data);

    bool IsDraw(const PipelineContext& pipelineContext) const;
    Material* GetMaterial(const PipelineContext& pipelineContext, PropertyName way); // of the data, if it knows this way, else its own
    Material* GetOwnMaterial(const PipelineContext& pipelineContext);                // null without a shader
    int GetFullResolution() const;                                                   // cells a side of a patch in full detail
    void UpdateMeshLod(const PatchSetting& setting);
    void UpdatePatchHeights();
    static Bounds BoxOf(const Vector3& corner, float side, const Vector2& heights);
    void DrawBatch(PipelineContext& pipelineContext, std::string_view name, const Batch& batch, Mesh& mesh, Material& material, int pass);

    // These write into the block of the next draws.
    void UpdateMaterialProperty(PipelineContext& pipelineContext, const MeshRenderer* renderer, bool isSampleLightProbe, bool usePreZPass);
    void UpdatePatchProperty(); // what shaders need to lift flat patches, and rain
    void UpdateCausticsProperty();
    virtual void UpdateLightmapMaterialProperty(const MeshRenderer* renderer);
    virtual void UpdateReflectionProbesMaterialProperty(PipelineContext& pipelineContext, const MeshRenderer* renderer);
    void SetLightmap(int index, const Vector4& scaleOffset, float decode);

private:
    Ref<Material> ownMaterial; // where the data have none
    WeakRef<HeightFieldCollider> ground;
    Lack shaderForLand;

    bool TryMeshLods(const PatchSetting& setting);
};

} // namespace SrpEngine::Terrain
