#pragma once

#include "engine/graphics/Material.h"
#include "engine/scene/ScriptableObject.h"
#include "render/terrain/TerrainHeightmap.h"
#include "render/terrain/TerrainLayer.h"
#include "render/terrain/TerrainSplats.h"
#include "render/terrain/details/TerrainDetailCullings.h"
#include "render/terrain/details/TerrainDetailLayer.h"

namespace SrpEngine::Terrain {

// The baked values of a patch. Kernels read the list as it is laid out here.
struct PatchBakeInfo {
    int32_t keywordFlag = 0;
    Vector2 heightOS; // lowest and highest, in units

    static void Describe(TypeBuilder<PatchBakeInfo>& type);
};
static_assert(sizeof(PatchBakeInfo) == 12);

// Land: its heights, what it is made of and what grows on it.
class SRPTerrainData final : public ScriptableObject {
    ENGINE_TYPE(SRPTerrainData, ScriptableObject)

public:
    std::string version;            // of the tool that made it
    Ref<Material> overrideMaterial; // null: one with the pipeline's shader
    std::vector<Ref<TerrainDetailLayer>> detailLayers;
    TerrainHeightmap heightmap;
    TerrainDrawDrivenType drawDrivenType = TerrainDrawDrivenType::GPUDriven;
    Vector3 terrainSize = {1000, 600, 1000};
    std::array<int, 2> patchSize = {32, 32}; // of the squares in which it is drawn; both alike
    TerrainSplats terrainSplats;
    std::vector<Ref<TerrainLayer>> terrainLayers;
    std::vector<PatchBakeInfo> patchBakeInfos; // by column + row x columns

    int lightmapIndex = -1; // of the scene's light maps
    Vector4 lightmapScaleOffset;
    float lightmapDecode = 0; // 0: as for all that stands in the scene

    Ref<Texture> causticsTex;
    std::array<Vector4, 2> causticsArray; // of both layers: speed, scale, strength

    // How rain shows on the land, where the layers' masks let it get wet.
    bool enableRain = false;
    float waterDensity = 1;
    Vector4 waterSpeed = {1, 2, 0, 0};
    float rainBumpScale = 1;
    Ref<Texture> rainBumpTex;
    bool enableRainRipple = false;
    float rippleIntensity = 1, rippleFrequency = 1, rippleDensity = 1;
    Ref<Texture> rippleTex;

    WeakRef<SceneObject> terrainObject; // that shows it: the last one enabled
    TerrainDetailCullings terrainDetailCullings;

    // Returns the height at a place, in units from the terrain's corner. `useHigherSample` reads the ground as it is drawn.
    float GetHeight(float x, float z, bool useHigherSample) const;
    struct Ground {
        float height;
        Vector3 normal;
    };
    Ground GetGround(float x, float z) const; // as it is drawn
    float GetHeightInUV(float u, float v) const { return heightmap.GetHeightInUV(u, v) * terrainSize.y; }

    std::array<int, 2> GetPatchCounts() const;          // columns and rows, of whole patches alone
    Vector2 GetPatchHeights(int column, int row) const; // lowest and highest, in units

    // Return the layer that belongs to an object of the scene, or null.
    TerrainLayer* GetTerrainLayer(const SceneObject& object) const { return FindLayer(terrainLayers, object); }
    TerrainDetailLayer* GetTerrainDetailLayer(const SceneObject& object) const { return FindLayer(detailLayers, object); }
    TerrainLayer* GetGPUTerrainLayer() const;                              // the first one that is drawn by patches
    void AddTerrainLayer(SceneObject& object, TerrainDrawDrivenType type); // draws it at once, in this way only
    void RemoveTerrainLayer(const TerrainLayer& layer);
    void AddTerrainDetailLayer(SceneObject& object, TerrainDrawDrivenType type); // it shows from the next spawn on
    void RemoveTerrainDetailLayer(const TerrainDetailLayer& layer);
    void RemoveAllTerrainDetailLayers();
    void SetTerrainDrawDriven(TerrainDrawDrivenType type); // for ground and details of the terrain's own object

    void SetMaterial(Material* material); // in place of the `overrideMaterial`, while the land is there

    void SetTerrainObject(SceneObject& object); // the layers find their objects in its scene
    void CreateAllTerrainLayerRenderers();
    void DeleteAllTerrainLayerRenderers();
    void SpawnAllTerrainLayerDetails();
    void DelAllTerrainLayerDetails();
    void Dispose();     // ends all that draws it
    void DirtyLayers(); // after a change

private:
    template <class T> static T* FindLayer(const std::vector<Ref<T>>& layers, const SceneObject& object) {
        const auto found = std::ranges::find(layers, &object, [](const Ref<T>& layer) { return layer->GetLayerObject(); });
        return found == layers.end() ? nullptr : found->Get();
    }
    void OnEnable() override;
    void OnDisable() override { Dispose(); }
};

} // namespace SrpEngine::Terrain
