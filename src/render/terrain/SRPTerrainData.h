#pragma once

#include "engine/graphics/Material.h"
#include "engine/scene/ScriptableObject.h"
#include "render/terrain/TerrainHeightmap.h"
#include "render/terrain/TerrainLayer.h"
#include "render/terrain/TerrainSplats.h"
#include "render/terrain/details/TerrainDetailCullings.h"
#include "render/terrain/details/TerrainDetailLayer.h"

namespace SrpEngine::Terrain {

// What was worked out about a patch. Kernels read the list as it lies here.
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
    Ref<Material> overrideMaterial; // none: one of the pipeline's shader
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

    // In the rain, where the layers' masks let it be wet.
    bool enableRain = false;
    float waterDensity = 1;
    Vector4 waterSpeed = {1, 2, 0, 0};
    float rainBumpScale = 1;
    Ref<Texture> rainBumpTex;
    bool enableRainRipple = false;
    float rippleIntensity = 1, rippleFrequency = 1, rippleDensity = 1;
    Ref<Texture> rippleTex;

    WeakRef<SceneObject> terrainObject; // that shows it: the last one that came
    TerrainDetailCullings terrainDetailCullings;

    // From the terrain's corner, in units. The finer one is that of the drawn ground.
    float GetHeight(float x, float z, bool useHigherSample) const;
    struct Ground {
        float height;
        Vector3 normal;
    };
    Ground GetGround(float x, float z) const; // as it is drawn
    float GetHeightInUV(float u, float v) const { return heightmap.GetHeightInUV(u, v) * terrainSize.y; }

    std::array<int, 2> GetPatchCounts() const;          // columns and rows, of whole patches alone
    Vector2 GetPatchHeights(int column, int row) const; // lowest and highest, in units

    // What belongs to an object of the scene; none if there is nothing.
    TerrainLayer* GetTerrainLayer(const SceneObject& object) const { return FindLayer(terrainLayers, object); }
    TerrainDetailLayer* GetTerrainDetailLayer(const SceneObject& object) const { return FindLayer(detailLayers, object); }
    TerrainLayer* GetGPUTerrainLayer() const;                              // the first one that is drawn by patches
    void AddTerrainLayer(SceneObject& object, TerrainDrawDrivenType type); // is drawn at once, and not as before
    void RemoveTerrainLayer(const TerrainLayer& layer);
    void AddTerrainDetailLayer(SceneObject& object, TerrainDrawDrivenType type); // is seen from the next spawn on
    void RemoveTerrainDetailLayer(const TerrainDetailLayer& layer);
    void RemoveAllTerrainDetailLayers();
    void SetTerrainDrawDriven(TerrainDrawDrivenType type); // of ground and details of the terrain's own object

    void SetTerrainObject(SceneObject& object); // in whose scene the layers find theirs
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
