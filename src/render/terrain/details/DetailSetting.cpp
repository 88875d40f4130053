/*
 * Registers the members of the terrain detail settings under their names, struct by struct, as
 * pairs of a string and a member pointer for the TypeBuilder. The structs nest: DetailSetting
 * holds a GpuSetting and a CpuSetting, which in turn hold the culling and level settings, and each
 * Describe names just the members of its own struct. Each string repeats the spelling of its
 * member, odd spellings included, so the two have to be kept in step by hand.
 */
#include "render/terrain/details/DetailSetting.h"

namespace SrpEngine::Terrain {

void DetailDensityCulling::Describe(TypeBuilder<DetailDensityCulling>& type) {
    type.Field("useDensityCulling", &DetailDensityCulling::useDensityCulling)
        .Field("distance", &DetailDensityCulling::distance)
        .Field("density", &DetailDensityCulling::density)
        .Field("mulDensity", &DetailDensityCulling::mulDensity)
        .Field("tileSize", &DetailDensityCulling::tileSize);
}

void SizeCulling::Describe(TypeBuilder<SizeCulling>& type) {
    type.Field("useSizeCulling", &SizeCulling::useSizeCulling)
        .Field("cullingNear", &SizeCulling::cullingNear)
        .Field("screenSizeCulling", &SizeCulling::screenSizeCulling);
}

void MeshLod::Describe(TypeBuilder<MeshLod>& type) {
    type.Field("useMeshLod", &MeshLod::useMeshLod)
        .Field("cameraDistance", &MeshLod::cameraDistance)
        .Field("cameraSize", &MeshLod::cameraSize);
}

void ShaderLod::Describe(TypeBuilder<ShaderLod>& type) {
    type.Field("useShaderLod", &ShaderLod::useShaderLod)
        .Field("cameraDistance", &ShaderLod::cameraDistance)
        .Field("cameraSize", &ShaderLod::cameraSize);
}

void DetailLod::Describe(TypeBuilder<DetailLod>& type) {
    type.Field("useLod", &DetailLod::useLod).Field("cameraDistance", &DetailLod::cameraDistance);
}

void GpuSetting::Describe(TypeBuilder<GpuSetting>& type) {
    type.Field("cullingShader", &GpuSetting::cullingShader)
        .Field("maxCount", &GpuSetting::maxCount)
        .Field("densityCulling", &GpuSetting::densityCulling)
        .Field("sizeCulling", &GpuSetting::sizeCulling)
        .Field("detailLod", &GpuSetting::detailLod);
}

// The culling job takes a copy of this struct when it starts, so limits changed while it runs
// count from the next job on. A maxStrideCost of 0 still lets one group through in each frame.
void CpuSetting::Describe(TypeBuilder<CpuSetting>& type) {
    type.Field("densityCulling", &CpuSetting::densityCulling)
        .Field("sizeCulling", &CpuSetting::sizeCulling)
        .Field("meshLod", &CpuSetting::meshLod)
        .Field("shaderLod", &CpuSetting::shaderLod)
        .Field("maxStrideCost", &CpuSetting::maxStrideCost)
        .Field("isSync", &CpuSetting::isSync);
}

void DetailAnalyze::Describe(TypeBuilder<DetailAnalyze>& type) { type.Field("off", &DetailAnalyze::off); }

// Both threshold counts are read when a kind of things is spawned, so a change takes effect at its
// next spawn.
void DetailSetting::Describe(TypeBuilder<DetailSetting>& type) {
    type.Field("gpuSetting", &DetailSetting::gpuSetting)
        .Field("cpuSetting", &DetailSetting::cpuSetting)
        .Field("analyze", &DetailSetting::analyze)
        .Field("useGPUDriven", &DetailSetting::useGPUDriven)
        .Field("gpuDrivenThresholdCount", &DetailSetting::gpuDrivenThresholdCount)
        .Field("instaningThresoldCount", &DetailSetting::instaningThresoldCount)
        .Field("instaningCullDistance", &DetailSetting::instaningCullDistance)
        .Field("usePreZPass", &DetailSetting::usePreZPass);
}

} // namespace SrpEngine::Terrain
