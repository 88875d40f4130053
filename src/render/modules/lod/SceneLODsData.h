#pragma once

#include "engine/scene/ScriptableObject.h"

namespace Engine {
class Material;
class Texture2D;
} // namespace Engine

namespace SrpEngine::LOD {

// The asset that holds the mesh of a level. Level 0 is the scene's own mesh.
struct SceneLODInfo {
    int key = 0; // equal keys are loaded only once
    int level = 0;
    float screenSize = 0; // of levels from 1 on: smaller things show it
    std::string bundleName, assetName, subAssetName;

    static void Describe(TypeBuilder<SceneLODInfo>& type);
};

// A mesh with its levels, shared by all things that have it.
struct SceneMeshInfo {
    int key = 0;
    std::string orginalGuid; // these two name the mesh for tools
    int64_t orginalFileID = 0;
    int lodCount = 0;         // of reduced levels
    float cullScreenSize = 0; // smaller things far away are hidden
    std::vector<SceneLODInfo> lods;

    int CalculateLodLevel(float screenSize) const;
    static void Describe(TypeBuilder<SceneMeshInfo>& type);
};

struct LightMapInfo {
    int level = 0;
    int lightMapIndex = -1; // among the light maps of that level
    Vector4 lightmapScaleOffset;

    static void Describe(TypeBuilder<LightMapInfo>& type);
};

// A renderer's place in the light maps of each level.
struct SceneLightMapInfo {
    std::vector<LightMapInfo> lightMapInfos;

    static void Describe(TypeBuilder<SceneLightMapInfo>& type);
};

// The light maps of a reduced level.
struct LightMapTexture {
    std::vector<Ref<Texture2D>> lightmapColors;

    static void Describe(TypeBuilder<LightMapTexture>& type);
};

struct MaterialInfo {
    Ref<Material> originalMaterial;
    std::vector<Ref<Material>> lowMaterials; // for smaller things, and for the smallest

    static void Describe(TypeBuilder<MaterialInfo>& type);
};

// Levels of detail of a scene's things. `SceneLods` in the builder writes it.
class SceneLODsData : public ScriptableObject {
    ENGINE_TYPE(SceneLODsData, ScriptableObject)

public:
    std::vector<int> keyList; // of the things, see `SRPSceneData`. A thing's place here is its LOD index
    std::vector<SceneMeshInfo> meshInfos;
    std::vector<int> indexMap;                     // by LOD index: which of the meshes
    std::vector<SceneLightMapInfo> lightMapInfos;  // by LOD index
    std::vector<LightMapTexture> lightMapTextures; // from level 1 on
    std::vector<MaterialInfo> materialInfos;

    bool HasMeshInfo(int index) const;
    const SceneMeshInfo& GetMeshInfo(int index) const { return meshInfos.at(static_cast<size_t>(indexMap.at(static_cast<size_t>(index)))); }
};

} // namespace SrpEngine::LOD
