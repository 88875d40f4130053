#pragma once

#include "engine/graphics/Shader.h"
#include "engine/scene/ScriptableObject.h"
#include "render/terrain/details/DetailSetting.h"

namespace SrpEngine::Terrain {

// One of three grids of a patch. Patches that are farther away or flatter get a coarser one.
struct PatchMeshLod {
    int level = 0; // each halves the cells a side
    float cameraDistance = 0;
    float height = 0; // between a patch's lowest and highest point

    static void Describe(TypeBuilder<PatchMeshLod>& type);
};

struct PatchAnalyze {
    bool off = false;
    bool useDebguInfo = false;      // logs what each picture draws, which waits for the card
    bool useBakeInfoInEdit = false; // for the authors' tools

    static void Describe(TypeBuilder<PatchAnalyze>& type);
};

struct PatchSetting {
    Ref<Shader> shader; // of terrains without a material of their own
    Ref<ComputeShader> cullingShader;
    bool useMeshLod = false;
    std::vector<PatchMeshLod> patchMeshLods; // three, the finest first
    bool useShaderLod = false;               // for the authors' tools
    bool useBakeInfoInMobile = false;        // heights of patches as they were baked
    PatchAnalyze analyze;
    bool useGPUDriven = true; // where the card can
    bool usePreZPass = false; // depth first, against overdraw
    // Without kernels, this part of the land before the camera is drawn, with at most `cpuTerrainMaxPatch` patches of each distance.
    float cpuTerrainViewHalfWidth = 150;
    float cpuTerrainViewDistance = 200;
    int cpuTerrainMaxPatch = 128;

    static void Describe(TypeBuilder<PatchSetting>& type);
};

class TerrainSetting : public ScriptableObject {
    ENGINE_TYPE(TerrainSetting, ScriptableObject)

public:
    PatchSetting patch;
    DetailSetting detail;
    bool isDirty = false;

    void MarkDirty() { isDirty = true; }
};

} // namespace SrpEngine::Terrain
