/*
 * Holds the pipeline's settings and hands them to each PipelineContext through GetSetting, with a
 * default object in place of a settings asset that is not named. The same call keeps the asset's
 * own render features registered. MarkDirty only sets flags; the next GetSetting stops the
 * registered features and starts the current list. Disposing the pipeline stops them through
 * RemoveConfigureFeatures.
 */
#include "render/pipeline/VukRenderPipelineAsset.h"

#include "core/SRPEngine.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/object/ForGood.h"
#include "render/pipeline/VukRenderPipeline.h"

#include <algorithm>

namespace SrpEngine {

// The private list of registered features and the dirty flag are left out, as they only describe
// the running state.
ENGINE_DESCRIBE(VukRenderPipelineAsset) {
    type.Field("builtinResources", &VukRenderPipelineAsset::builtinResources)
        .Field("userResources", &VukRenderPipelineAsset::userResources)
        .Field("srpFeaturesSetting", &VukRenderPipelineAsset::srpFeaturesSetting)
        .Field("featuresSetting", &VukRenderPipelineAsset::featuresSetting)
        .Field("clusterSetting", &VukRenderPipelineAsset::clusterSetting)
        .Field("cullingSetting", &VukRenderPipelineAsset::cullingSetting)
        .Field("modulesSetting", &VukRenderPipelineAsset::modulesSetting)
        .Field("lodSetting", &VukRenderPipelineAsset::lodSetting)
        .Field("terrainSetting", &VukRenderPipelineAsset::terrainSetting)
        .Field("optimizeSetting", &VukRenderPipelineAsset::optimizeSetting)
        .Field("gpuDrivenFlag", &VukRenderPipelineAsset::gpuDrivenFlag)
        .Field("depthmap", &VukRenderPipelineAsset::depthmap)
        .Field("shadow", &VukRenderPipelineAsset::shadow)
        .Field("quality", &VukRenderPipelineAsset::quality)
        .Field("postProcessing", &VukRenderPipelineAsset::postProcessing)
        .Field("analyzeSetting", &VukRenderPipelineAsset::analyzeSetting)
        .Field("renderFeatures", &VukRenderPipelineAsset::renderFeatures);
}

VukRenderPipelineAsset* SRPEngine::GetPipelineAsset() { return Cast<VukRenderPipelineAsset>(GraphicsSettings::GetRenderPipelineAsset()); }

std::unique_ptr<RenderPipeline> VukRenderPipelineAsset::CreatePipeline() {
    // Disposing a pipeline empties the list of registered features but leaves `isDirty` as it is.
    // Without this call, a new pipeline on the same asset would find nothing dirty and nothing
    // changed, and its features would not start.
    MarkDirty();
    return std::make_unique<VukRenderPipeline>(*this);
}

const BasePipelineResources::LayerMaskNames& VukRenderPipelineAsset::GetRenderingLayerMaskNames() const {
    // One table for all assets, filled again at each call, so a reference kept from one asset also
    // shows what a later call for another writes. The user's resources write last.
    static BasePipelineResources::LayerMaskNames names;
    if (builtinResources) builtinResources->GetRenderingLayerMaskNames(names);
    if (userResources) userResources->GetRenderingLayerMaskNames(names);
    return names;
}

// Returns the asset, or one with default values if none is named.
template <class T> static T* OrDefaults(const Ref<T>& asset) {
    // There is one default object for each type T, shared by all assets that name none. It is
    // created at the first call, even if that call has an asset to return.
    static const auto& defaults = ForGood<Ref<T>>(ScriptableObject::CreateInstance<T>());
    return asset ? asset.Get() : defaults.Get();
}

Modules::ModulesSetting& VukRenderPipelineAsset::GetModulesSetting() const { return *OrDefaults(modulesSetting); }
Terrain::TerrainSetting& VukRenderPipelineAsset::GetTerrainSetting() const { return *OrDefaults(terrainSetting); }

void VukRenderPipelineAsset::MarkDirty() {
    isDirty = true;
    if (clusterSetting) clusterSetting->MarkDirty();
    if (lodSetting) lodSetting->MarkDirty();
    // These two go through the getters, so the shared default is marked as well if the asset names
    // none.
    GetModulesSetting().MarkDirty();
    GetTerrainSetting().MarkDirty();
}

void VukRenderPipelineAsset::GetSetting(PipelineContext& pipelineContext) {
    pipelineContext.resources = OrDefaults(builtinResources);
    pipelineContext.srpFeaturesSettings = OrDefaults(srpFeaturesSetting);
    pipelineContext.featuresSetting = OrDefaults(featuresSetting);
    pipelineContext.clusterSetting = OrDefaults(clusterSetting);
    pipelineContext.cullingSetting = OrDefaults(cullingSetting);
    pipelineContext.modulesSetting = &GetModulesSetting();
    pipelineContext.lodSetting = OrDefaults(lodSetting);
    pipelineContext.terrainSetting = &GetTerrainSetting();
    pipelineContext.optimize = OrDefaults(optimizeSetting);
    // These four are members of the asset, so the context points into it: edits show at once, and
    // the asset must outlive the use of the pointers.
    pipelineContext.quality = &quality;
    pipelineContext.postProcessing = &postProcessing;
    pipelineContext.shadowSetting = &shadow;
    pipelineContext.analyzeSetting = &analyzeSetting;
    TryAddConfigureFeatures();
    shadow.Update();
}

void VukRenderPipelineAsset::TryAddConfigureFeatures() {
    // Looks only at features that are already registered. A feature newly added to
    // `renderFeatures` is noticed through MarkDirty alone, and with an empty list `none_of` is
    // true, so only `isDirty` counts.
    if (!isDirty && std::ranges::none_of(lastRenderFeatures, [](const auto& feature) { return feature && feature->isChanged; })) return;
    // One changed feature restarts all: if one of three is changed, all three stop before the
    // first starts again.
    RemoveConfigureFeatures();
    for (const Ref<BaseScriptableRender>& feature : renderFeatures) {
        if (!feature) continue;
        feature->Startup();
        // Remembers what was really started, so that Stop reaches a feature even after it was
        // taken out of `renderFeatures`.
        lastRenderFeatures.push_back(feature);
    }
    isDirty = false;
}

void VukRenderPipelineAsset::RemoveConfigureFeatures() {
    for (const Ref<BaseScriptableRender>& feature : lastRenderFeatures)
        if (feature) feature->Stop();
    // Emptied so that a second call, such as Dispose after a restart, does not stop a feature
    // twice.
    lastRenderFeatures.clear();
}

} // namespace SrpEngine
