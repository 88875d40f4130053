#pragma once

#include "engine/graphics/pipeline/RenderPipeline.h"
#include "render/features/BaseScriptableRender.h"
#include "render/pipeline/settings/ClusterSetting.h"
#include "render/pipeline/settings/CullingSetting.h"
#include "render/pipeline/settings/FeaturesSettings.h"
#include "render/pipeline/settings/LodSetting.h"
#include "render/pipeline/settings/ModulesSetting.h"
#include "render/pipeline/settings/PipelineAnalyzeSetting.h"
#include "render/pipeline/settings/PipelineOptimizeSetting.h"
#include "render/pipeline/settings/PipelinePostProcessingSetting.h"
#include "render/pipeline/settings/PipelineResources.h"
#include "render/pipeline/settings/PipelineShadowSetting.h"
#include "render/pipeline/settings/SrpFeaturesProfile.h"
#include "render/terrain/TerrainSetting.h"

namespace SrpEngine {

// Work that the card does by itself, if it can.
enum class GPUDrivenFlag {
    None = 0,
    GenDepthMap = 1, // kernels copy the depth
    Revrse = 2,
};
ENGINE_ENUM(GPUDrivenFlag, None, GenDepthMap, Revrse)
template <> inline constexpr bool isFlags<GPUDrivenFlag> = true;

// The settings of the client's pipeline, one asset for each quality level.
class VukRenderPipelineAsset : public RenderPipelineAsset {
    ENGINE_TYPE(VukRenderPipelineAsset, RenderPipelineAsset)

public:
    enum class DepthMapOption {
        Auto = 0,      // as the camera's effects need it
        PerDraw = 1,   // before solid things, which then may read it, at twice the draws
        DelayBlit = 2, // a copy, once they are drawn
    };

    Ref<PipelineResources> builtinResources;
    Ref<BasePipelineResources> userResources;   // of the project, if it has any
    Ref<SrpFeaturesProfile> srpFeaturesSetting; // which render features run, by class
    Ref<FeaturesSettings> featuresSetting;      // and by name
    Ref<ClusterSetting> clusterSetting;
    Ref<Culling::CullingSetting> cullingSetting;
    Ref<Modules::ModulesSetting> modulesSetting;
    Ref<LodSetting> lodSetting;
    Ref<Terrain::TerrainSetting> terrainSetting;
    Ref<PipelineOptimizeSetting> optimizeSetting;
    GPUDrivenFlag gpuDrivenFlag = GPUDrivenFlag::None;
    DepthMapOption depthmap = DepthMapOption::Auto;
    PipelineShadowSetting shadow;
    PipelineQualitySetting quality;
    PipelinePostProcessingSetting postProcessing;
    PipelineAnalyzeSetting analyzeSetting;
    std::vector<Ref<BaseScriptableRender>> renderFeatures; // run with this asset alone

    std::unique_ptr<RenderPipeline> CreatePipeline() override;
    bool HasShadows() const override { return shadow.isSupportShadow; }

    // The project's materials come before the pipeline's. Null if neither has one.
    Material* GetDefaultMaterial() const { return FindDefault(&BasePipelineResources::GetDefaultMaterial); }
    Material* GetDefaultParticleMaterial() const { return FindDefault(&BasePipelineResources::GetDefaultParticleMaterial); }
    Material* GetDefaultTerrainMaterial() const { return FindDefault(&BasePipelineResources::GetDefaultTerrainMaterial); }
    Material* GetDefaultUIMaterial() const { return FindDefault(&BasePipelineResources::GetDefaultUIMaterial); }
    Shader* GetDefaultShader() const { return FindDefault(&BasePipelineResources::GetDefaultShader); }
    Shader* GetTerrainDetailGrassShader() const { return FindDefault(&BasePipelineResources::GetTerrainDetailGrassShader); }
    const BasePipelineResources::LayerMaskNames& GetRenderingLayerMaskNames() const;

    void MarkDirty(); // call this after a change: features are registered again, and modules read their settings again
    void GetSetting(PipelineContext& pipelineContext);
    Modules::ModulesSetting& GetModulesSetting() const;
    Terrain::TerrainSetting& GetTerrainSetting() const;
    void RemoveConfigureFeatures();

private:
    std::vector<Ref<BaseScriptableRender>> lastRenderFeatures; // the registered ones
    bool isDirty = true;

    void TryAddConfigureFeatures();
    template <class T> T* FindDefault(T* (BasePipelineResources::*find)() const) const {
        T* own = userResources ? (userResources.Get()->*find)() : nullptr;
        return own || !builtinResources ? own : (builtinResources.Get()->*find)();
    }
};
ENGINE_ENUM(VukRenderPipelineAsset::DepthMapOption, Auto, PerDraw, DelayBlit)

} // namespace SrpEngine
