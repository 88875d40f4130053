/*
 * Registers by name the settings for mesh loading, for detail and culling on the processor and on
 * the card, and for analysis. Each structure describes its own fields, and `LodSetting` joins them
 * into one asset. Nothing is computed here: special values such as 0 for no limit are left to the
 * code that reads them.
 */
#include "render/pipeline/settings/LodSetting.h"

namespace SrpEngine {

void LoadSetting::Describe(TypeBuilder<LoadSetting>& type) {
    type.Field("loadMeshPerFrame", &LoadSetting::loadMeshPerFrame)
        .Field("asyncLoadThreadCount", &LoadSetting::asyncLoadThreadCount)
        .Field("cacheTime", &LoadSetting::cacheTime);
}

// The distances are meant to rise, by default 100, 300 and 800, while the screen sizes fall from
// 0.2 to 0.1. No limits are stated here, so whoever edits them must keep that order.
void MaterialSetting::Describe(TypeBuilder<MaterialSetting>& type) {
    type.Field("openLowMaterial", &MaterialSetting::openLowMaterial)
        .Field("minDistance", &MaterialSetting::minDistance)
        .Field("maxMidDistance", &MaterialSetting::maxMidDistance)
        .Field("maxLowDistance", &MaterialSetting::maxLowDistance)
        .Field("midScreenSize", &MaterialSetting::midScreenSize)
        .Field("lowScreenSize", &MaterialSetting::lowScreenSize);
}

// `shaderMidSize` and `minShaderMidDistance` work as a pair: with the defaults, a thing of size
// 0.15 qualifies for the cheaper shader at distance 60 but not at 40.
void CpuCullingSetting::Describe(TypeBuilder<CpuCullingSetting>& type) {
    type.Field("screenSizeMulFactor", &CpuCullingSetting::screenSizeMulFactor)
        .Field("screenSizeMatMulFactor", &CpuCullingSetting::screenSizeMatMulFactor)
        .Field("screenSizeAnimatorMulFactor", &CpuCullingSetting::screenSizeAnimatorMulFactor)
        .Field("cullMulFactor", &CpuCullingSetting::cullMulFactor)
        .Field("levelOffset", &CpuCullingSetting::levelOffset)
        .Field("jobDelayFrame", &CpuCullingSetting::jobDelayFrame)
        .Field("updateSceneObjPerFrame", &CpuCullingSetting::updateSceneObjPerFrame)
        .Field("minDistance", &CpuCullingSetting::minDistance)
        .Field("minCullDistance", &CpuCullingSetting::minCullDistance)
        .Field("minAnimatorCullDistance", &CpuCullingSetting::minAnimatorCullDistance)
        .Field("shaderMidSize", &CpuCullingSetting::shaderMidSize)
        .Field("minShaderMidDistance", &CpuCullingSetting::minShaderMidDistance)
        .Field("sync", &CpuCullingSetting::sync)
        .Field("materialSetting", &CpuCullingSetting::materialSetting);
}

// `screenSizeMulFactor`, `cullMulFactor` and `minDistance` also exist in `CpuCullingSetting`, but
// are separate values. Tuning one side leaves the other as it was.
void GpuCullingSetting::Describe(TypeBuilder<GpuCullingSetting>& type) {
    type.Field("cullingShader", &GpuCullingSetting::cullingShader)
        .Field("screenSizeMulFactor", &GpuCullingSetting::screenSizeMulFactor)
        .Field("cullMulFactor", &GpuCullingSetting::cullMulFactor)
        .Field("shaderMidLodDistance", &GpuCullingSetting::shaderMidLodDistance)
        .Field("shaderMidLodScreenSizeMulFactor", &GpuCullingSetting::shaderMidLodScreenSizeMulFactor)
        .Field("shadowCasterScreenSizeMulFactor", &GpuCullingSetting::shadowCasterScreenSizeMulFactor)
        .Field("budgetPerFrame", &GpuCullingSetting::budgetPerFrame)
        .Field("minDistance", &GpuCullingSetting::minDistance);
}

void LodAnalyze::Describe(TypeBuilder<LodAnalyze>& type) { type.Field("off", &LodAnalyze::off); }

// `isDirty` is left out because it is run-time state, set by `MarkDirty`. A new field must be
// added here as well as in the header to be registered.
ENGINE_DESCRIBE(LodSetting) {
    type.Field("loadSetting", &LodSetting::loadSetting)
        .Field("cpuCullingSetting", &LodSetting::cpuCullingSetting)
        .Field("gpuCullingSetting", &LodSetting::gpuCullingSetting)
        .Field("analyze", &LodSetting::analyze)
        .Field("useGPUDriven", &LodSetting::useGPUDriven);
}

} // namespace SrpEngine
