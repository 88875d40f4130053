#pragma once

#include "engine/graphics/ComputeShader.h"
#include "render/pipeline/settings/PipelineAnalyzeSetting.h"

namespace SrpEngine::Terrain {

// These settings limit how much of the grass and the small things on a terrain is drawn.
// Distances are units from the camera; sizes are shares of the screen's height.

// Draws fewer things far away, tile by tile: fewer from the first distance on, down to the lower density at the last one.
struct DetailDensityCulling {
    bool useDensityCulling = false;   // by kernels alone
    MinMaxFloat distance = {32, 256}; // nothing is drawn beyond the larger one
    MinMaxFloat density = {0.2f, 1};
    float mulDensity = 1; // at all distances
    int tileSize = 4;

    static void Describe(TypeBuilder<DetailDensityCulling>& type);
};

// Leaves out things that look smaller than this, unless they are near.
struct SizeCulling {
    bool useSizeCulling = false;
    float cullingNear = 100;
    float screenSizeCulling = 0.01f;

    static void Describe(TypeBuilder<SizeCulling>& type);
};

// Draws the second mesh from `min` on and the third from `max` on. It also does so for things that look smaller than `max` and `min`.
struct MeshLod {
    bool useMeshLod = false;
    MinMaxFloat cameraDistance = {200, 300};
    MinMaxFloat cameraSize = {0.1f, 0.2f};

    static void Describe(TypeBuilder<MeshLod>& type);
};

// Chooses the passes "Forward_Mid" and "Forward_Low" in the same way.
struct ShaderLod {
    bool useShaderLod = false;
    MinMaxFloat cameraDistance = {200, 300};
    MinMaxFloat cameraSize = {0.1f, 0.2f};

    static void Describe(TypeBuilder<ShaderLod>& type);
};

// Chooses meshes and passes by distance, in kernels.
struct DetailLod {
    bool useLod = false;
    MinMaxFloat cameraDistance = {200, 300};

    static void Describe(TypeBuilder<DetailLod>& type);
};

struct GpuSetting {
    Ref<ComputeShader> cullingShader;
    int maxCount = 65535; // of one kind
    DetailDensityCulling densityCulling;
    SizeCulling sizeCulling;
    DetailLod detailLod;

    static void Describe(TypeBuilder<GpuSetting>& type);
};

struct CpuSetting {
    DetailDensityCulling densityCulling;
    SizeCulling sizeCulling;
    MeshLod meshLod;
    ShaderLod shaderLod;
    int maxStrideCost = 0; // work in a frame; with less, changes show later
    bool isSync = false;   // waits for each job

    static void Describe(TypeBuilder<CpuSetting>& type);
};

struct DetailAnalyze {
    bool off = false;

    static void Describe(TypeBuilder<DetailAnalyze>& type);
};

struct DetailSetting {
    GpuSetting gpuSetting;
    CpuSetting cpuSetting;
    DetailAnalyze analyze;
    bool useGPUDriven = true;        // where the card can
    int gpuDrivenThresholdCount = 0; // kinds with fewer things are drawn without kernels,
    int instaningThresoldCount = 32; // and with fewer still as objects of their own,
    int instaningCullDistance = 200; // which are seen up to this distance
    bool usePreZPass = false;        // depth first, against overdraw

    static void Describe(TypeBuilder<DetailSetting>& type);
};

} // namespace SrpEngine::Terrain
