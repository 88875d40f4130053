/*
 * Registers by name the settings of several modules: bounds culling, effects, actors, scene,
 * dynamic resolution and sorting order. Small item structures come first, then the structures for
 * each module, and `ModulesSetting` at the end gathers the module settings in one asset. The
 * compiler checks the member pointers but not the quoted names, so a renamed member needs its text
 * looked at too.
 */
#include "render/pipeline/settings/ModulesSetting.h"

#include "engine/graphics/Shader.h"

namespace SrpEngine::Modules {

// `budgetPerFrame` appears in four structures of this file. Each is a value of its own, so
// changing one module's budget doesn't touch the others.
void BoundsCullingSetting::Describe(TypeBuilder<BoundsCullingSetting>& type) {
    type.Field("useBoundsCpuCulling", &BoundsCullingSetting::useBoundsCpuCulling)
        .Field("budgetPerFrame", &BoundsCullingSetting::budgetPerFrame);
}

// Has no switch of its own, unlike `Culling::SizeSetting`, which pairs the same two limits with
// `useSize`.
void CullingItem::Describe(TypeBuilder<CullingItem>& type) {
    type.Field("assetMask", &CullingItem::assetMask)
        .Field("cullingNear", &CullingItem::cullingNear)
        .Field("screenSizeCulling", &CullingItem::screenSizeCulling);
}

// Carries a distance but no screen size, which sets it apart from `CullingItem`.
void CullingDistanceItem::Describe(TypeBuilder<CullingDistanceItem>& type) {
    type.Field("assetMask", &CullingDistanceItem::assetMask).Field("distance", &CullingDistanceItem::distance);
}

// `QualityLevel` starts with a capital, unlike the other field names here. Code that looks it up
// by text must match that.
void QualityLodItem::Describe(TypeBuilder<QualityLodItem>& type) {
    type.Field("assetMask", &QualityLodItem::assetMask)
        .Field("distance", &QualityLodItem::distance)
        .Field("QualityLevel", &QualityLodItem::QualityLevel);
}

// The switches for culling, distance culling, quality levels and average size are separate fields
// beside their values, so a list can stay filled while its switch is off. The spellings `Avage`,
// `Ditance` and `Calce` are part of the registered names, so correcting them changes the names
// too.
void EffectSetting::Describe(TypeBuilder<EffectSetting>& type) {
    type.Field("budgetPerFrame", &EffectSetting::budgetPerFrame)
        .Field("useOrder", &EffectSetting::useOrder)
        .Field("useCulling", &EffectSetting::useCulling)
        .Field("cullings", &EffectSetting::cullings)
        .Field("useDistanceCulling", &EffectSetting::useDistanceCulling)
        .Field("cullingDistances", &EffectSetting::cullingDistances)
        .Field("useQualityLod", &EffectSetting::useQualityLod)
        .Field("qualityLods", &EffectSetting::qualityLods)
        .Field("useAvageSizeCulling", &EffectSetting::useAvageSizeCulling)
        .Field("avageSizeCullingDitance", &EffectSetting::avageSizeCullingDitance)
        .Field("avageSizeCountLimit", &EffectSetting::avageSizeCountLimit)
        .Field("avageSizeCalceSizeLimit", &EffectSetting::avageSizeCalceSizeLimit);
}

void SceneObjBoundsCullingSetting::Describe(TypeBuilder<SceneObjBoundsCullingSetting>& type) {
    type.Field("useBoundsCulling", &SceneObjBoundsCullingSetting::useBoundsCulling)
        .Field("budgetPerFrame", &SceneObjBoundsCullingSetting::budgetPerFrame);
}

void ActorSetting::Describe(TypeBuilder<ActorSetting>& type) {
    type.Field("useActorLod", &ActorSetting::useActorLod)
        .Field("screenSizeFactor", &ActorSetting::screenSizeFactor)
        .Field("minDistance", &ActorSetting::minDistance)
        .Field("flag", &ActorSetting::flag)
        .Field("budgetPerFrame", &ActorSetting::budgetPerFrame);
}

// The two shader fields are why this source includes the full `Shader` type.
void SceneSetting::Describe(TypeBuilder<SceneSetting>& type) {
    type.Field("useRendererProxy", &SceneSetting::useRendererProxy)
        .Field("useLodMeshProxy", &SceneSetting::useLodMeshProxy)
        .Field("shadowCasterShader", &SceneSetting::shadowCasterShader)
        .Field("reflectionShader", &SceneSetting::reflectionShader);
}

// Here too the text repeats the member's spelling, `useDynaimcResoluction`, letter for letter.
void DynamicResoluctionSetting::Describe(TypeBuilder<DynamicResoluctionSetting>& type) {
    type.Field("useDynaimcResoluction", &DynamicResoluctionSetting::useDynaimcResoluction)
        .Field("useAutoScaleInCameraMove", &DynamicResoluctionSetting::useAutoScaleInCameraMove)
        .Field("autoScaleMin", &DynamicResoluctionSetting::autoScaleMin)
        .Field("autoScaleSpeed", &DynamicResoluctionSetting::autoScaleSpeed)
        .Field("autoResumeSpeed", &DynamicResoluctionSetting::autoResumeSpeed);
}

// Selects by `assetType`, where the culling items above use `assetMask`.
void DynamicSortingOptimizeItem::Describe(TypeBuilder<DynamicSortingOptimizeItem>& type) {
    type.Field("assetType", &DynamicSortingOptimizeItem::assetType).Field("distance", &DynamicSortingOptimizeItem::distance);
}

void DynamicSortingOrderSetting::Describe(TypeBuilder<DynamicSortingOrderSetting>& type) {
    type.Field("useDynaimcSortingOrder", &DynamicSortingOrderSetting::useDynaimcSortingOrder)
        .Field("sortOptimizes", &DynamicSortingOrderSetting::sortOptimizes);
}

// The field is `boundsCPUCulling`, while the switch inside its structure is spelled
// `useBoundsCpuCulling`; a lookup by name has to keep the two apart.
ENGINE_DESCRIBE(ModulesSetting) {
    type.Field("desc", &ModulesSetting::desc)
        .Field("assetMaskNames", &ModulesSetting::assetMaskNames)
        .Field("boundsCPUCulling", &ModulesSetting::boundsCPUCulling)
        .Field("effect", &ModulesSetting::effect)
        .Field("sceneObjBoundsCullingSetting", &ModulesSetting::sceneObjBoundsCullingSetting)
        .Field("actorSetting", &ModulesSetting::actorSetting)
        .Field("sceneSetting", &ModulesSetting::sceneSetting)
        .Field("dynamicResoluction", &ModulesSetting::dynamicResoluction)
        .Field("dynamicSortingOrderSetting", &ModulesSetting::dynamicSortingOrderSetting);
}

} // namespace SrpEngine::Modules
