#pragma once

#include "engine/graphics/ComputeShader.h"
#include "engine/scene/ScriptableObject.h"

namespace SrpEngine {

// How the meshes of other levels are loaded.
struct LoadSetting {
    int loadMeshPerFrame = 5; // 0: no limit
    int asyncLoadThreadCount = 5;
    int cacheTime = 120; // seconds that a mesh stays; -1: for good

    static void Describe(TypeBuilder<LoadSetting>& type);
};

// Cheaper materials far away and on small things.
struct MaterialSetting {
    bool openLowMaterial = false;
    float minDistance = 100; // none nearer than this
    float maxMidDistance = 300, maxLowDistance = 800;
    float midScreenSize = 0.2f, lowScreenSize = 0.1f; // shares of the screen

    static void Describe(TypeBuilder<MaterialSetting>& type);
};

// Levels of detail and culling by the processor. Distances are in units. Larger factors choose coarser levels sooner.
struct CpuCullingSetting {
    float screenSizeMulFactor = 1, screenSizeMatMulFactor = 1, screenSizeAnimatorMulFactor = 1;
    float cullMulFactor = 1; // a smaller one culls sooner
    int levelOffset = 0;
    int jobDelayFrame = 0;           // frames between two jobs
    int updateSceneObjPerFrame = 50; // 0: no limit
    float minDistance = 25;          // nearer things have all their detail
    float minCullDistance = 80, minAnimatorCullDistance = 80;
    float shaderMidSize = 0.2f; // smaller things are drawn by `Forward_Mid`, from the next distance on
    float minShaderMidDistance = 50;
    bool sync = false; // waits for each job
    MaterialSetting materialSetting;

    static void Describe(TypeBuilder<CpuCullingSetting>& type);
};

// Levels of detail and culling by the card.
struct GpuCullingSetting {
    Ref<ComputeShader> cullingShader;
    float screenSizeMulFactor = 1, cullMulFactor = 1;
    float shaderMidLodDistance = 100, shaderMidLodScreenSizeMulFactor = 1;
    float shadowCasterScreenSizeMulFactor = 1; // a larger one keeps more small things from casting shadows
    int budgetPerFrame = 10000;
    float minDistance = 25;

    static void Describe(TypeBuilder<GpuCullingSetting>& type);
};

struct LodAnalyze {
    bool off = false; // all things keep their detail

    static void Describe(TypeBuilder<LodAnalyze>& type);
};

class LodSetting : public ScriptableObject {
    ENGINE_TYPE(LodSetting, ScriptableObject)

public:
    LoadSetting loadSetting;
    CpuCullingSetting cpuCullingSetting;
    GpuCullingSetting gpuCullingSetting;
    LodAnalyze analyze;
    bool useGPUDriven = true; // where the card can
    bool isDirty = false;

    void MarkDirty() { isDirty = true; }
};

} // namespace SrpEngine
