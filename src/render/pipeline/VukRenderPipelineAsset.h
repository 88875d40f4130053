#pragma once

#include "engine/graphics/pipeline/RenderPipeline.h"
#include "render/features/BaseScriptableRender.h"
#include "render/pipeline/settings/ClusterSetting.h"
#include "render/pipeline/settings/FeaturesSettings.h"
#include "render/pipeline/settings/LodSetting.h"
#include "render/pipeline/settings/ModulesSetting.h"
#include "render/pipeline/settings/PipelineAnalyzeSetting.h"
#include "render/pipeline/settings/PipelineOptimizeSetting.h"
#include "render/pipeline/settings/PipelineResources.h"
#include "render/pipeline/settings/PipelineShadowSetting.h"
#include "render/pipeline/settings/SrpFeaturesProfile.h"

namespace SrpEngine {

// The settings of the client's pipeline, one such asset a quality level.
class VukRenderPipelineAsset : public RenderPipelineAsset {
    ENGINE_TYPE(VukRenderPipelineAsset, RenderPipelineAsset)

public:
    Ref<PipelineResources> builtinResources;
    Ref<SrpFeaturesProfile> srpFeaturesSetting; // which render features run, by class
    Ref<FeaturesSettings> featuresSetting;      // and by name
    Ref<ClusterSetting> clusterSetting;
    Ref<Modules::ModulesSetting> modulesSetting;
    Ref<LodSetting> lodSetting;
    Ref<PipelineOptimizeSetting> optimizeSetting;
    PipelineShadowSetting shadow;
    PipelineQualitySetting quality;
    PipelineAnalyzeSetting analyzeSetting;
    std::vector<Ref<BaseScriptableRender>> renderFeatures; // run with this asset alone

    std::unique_ptr<RenderPipeline> CreatePipeline() override;
    bool HasShadows() const override { return shadow.isSupportShadow; }

    void MarkDirty(); // after a change: features are registered anew, modules take their settings again
    void GetSetting(PipelineContext& pipelineContext);
    void RemoveConfigureFeatures();

private:
    std::vector<Ref<BaseScriptableRender>> lastRenderFeatures; // the registered ones
    bool isDirty = true;

    void TryAddConfigureFeatures();
};

} // namespace SrpEngine
