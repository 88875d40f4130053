#pragma once

#include "engine/scene/ScriptableObject.h"
#include "render/pipeline/settings/PipelineQualitySetting.h"

namespace Engine {
class Shader;
}

namespace SrpEngine::Modules {

// Marks of an effect or an actor. An entry of the lists below applies to all that share a mark with it. The first such entry counts.
enum class AssetMaskFlag { Default = 1, UI = 2, Scene = 4, SoftParticle = 8 };
ENGINE_ENUM(AssetMaskFlag, Default, UI, Scene, SoftParticle)

// Budgets are roughly the boxes, renderers or meshes that a frame may check. With a smaller one, changes show later.

// Boxes of effects and actors, by which these are measured.
struct BoundsCullingSetting {
    bool useBoundsCpuCulling = true;
    int budgetPerFrame = 10000;

    static void Describe(TypeBuilder<BoundsCullingSetting>& type);
};

// Switches off renderers that cover less than this share of the screen, except near the camera.
struct CullingItem {
    AssetMaskFlag assetMask = AssetMaskFlag::Default;
    float cullingNear = 30;
    float screenSizeCulling = 0.1f;

    static void Describe(TypeBuilder<CullingItem>& type);
};

// Switches off renderers that are farther away than this.
struct CullingDistanceItem {
    AssetMaskFlag assetMask = AssetMaskFlag::Default;
    int distance = 0;

    static void Describe(TypeBuilder<CullingDistanceItem>& type);
};

// Limits the quality of effects that are farther away than this.
struct QualityLodItem {
    AssetMaskFlag assetMask = AssetMaskFlag::Default;
    float distance = 0;
    SRPQualityLevel QualityLevel = SRPQualityLevel::Perfect;

    static void Describe(TypeBuilder<QualityLodItem>& type);
};

struct EffectSetting {
    bool isDirty = false; // all effects take their switches over at once
    int budgetPerFrame = 10000;
    bool useOrder = false; // effects of one template share their sorting orders, which joins draws
    bool useCulling = false;
    std::vector<CullingItem> cullings;
    bool useDistanceCulling = false;
    std::vector<CullingDistanceItem> cullingDistances;
    bool useQualityLod = false;
    std::vector<QualityLodItem> qualityLods;    // the farthest first
    bool useAvageSizeCulling = false;           // of particles that are smaller than the effect's average,
    Vector2 avageSizeCullingDitance = {30, 40}; // from the first distance on a little, from the second on fully
    int avageSizeCountLimit = 3;                // only of effects with more renderers
    int avageSizeCalceSizeLimit = 20;           // larger ones do not count for the average

    static void Describe(TypeBuilder<EffectSetting>& type);
};

// Moving things are notified when they leave the view.
struct SceneObjBoundsCullingSetting {
    bool useBoundsCulling = true; // else everybody is in view
    int budgetPerFrame = 10000;

    static void Describe(TypeBuilder<SceneObjBoundsCullingSetting>& type);
};

// Reduced meshes for actors that look small.
struct ActorSetting {
    enum class ActorLodFlag { Auto = 0, Low = 1 }; // the second: always

    bool isDirty = false;
    bool useActorLod = true;
    float screenSizeFactor = 1; // a larger one reduces sooner
    float minDistance = 10;     // nobody nearer
    ActorLodFlag flag = ActorLodFlag::Auto;
    int budgetPerFrame = 1000;

    static void Describe(TypeBuilder<ActorSetting>& type);
};
ENGINE_ENUM(ActorSetting::ActorLodFlag, Auto, Low)

// Renderers that replace the scene's own in shadows and mirrors, and join more draws.
struct SceneSetting {
    bool useRendererProxy = false;
    bool useLodMeshProxy = false;
    Ref<Shader> shadowCasterShader, reflectionShader;

    static void Describe(TypeBuilder<SceneSetting>& type);
};

// Draws a coarser picture while the main camera moves.
struct DynamicResoluctionSetting {
    bool useDynaimcResoluction = false;
    bool useAutoScaleInCameraMove = false;
    float autoScaleMin = 0.7f;
    float autoScaleSpeed = 0.01f, autoResumeSpeed = 0.1f; // a frame

    static void Describe(TypeBuilder<DynamicResoluctionSetting>& type);
};

// From this distance on, transparent things of one material share their sorting order, which joins draws.
struct DynamicSortingOptimizeItem {
    enum class SortingAssetType { Scene = 0, Role = 1 };

    SortingAssetType assetType = SortingAssetType::Scene;
    int distance = 0;

    static void Describe(TypeBuilder<DynamicSortingOptimizeItem>& type);
};
ENGINE_ENUM(DynamicSortingOptimizeItem::SortingAssetType, Scene, Role)

struct DynamicSortingOrderSetting {
    bool isDirty = false;
    bool useDynaimcSortingOrder = false;
    std::vector<DynamicSortingOptimizeItem> sortOptimizes;

    static void Describe(TypeBuilder<DynamicSortingOrderSetting>& type);
};

// What the engine's modules may cost, and how they save time.
class ModulesSetting : public ScriptableObject {
    ENGINE_TYPE(ModulesSetting, ScriptableObject)

public:
    std::string desc = "放置各项目组的通用功能模块设置，这些模块一般不处理业务逻辑, 只对性能优化或资源检测负责"; // for authors, as the next
    std::vector<std::string> assetMaskNames;
    BoundsCullingSetting boundsCPUCulling;
    EffectSetting effect;
    SceneObjBoundsCullingSetting sceneObjBoundsCullingSetting;
    ActorSetting actorSetting;
    SceneSetting sceneSetting;
    DynamicResoluctionSetting dynamicResoluction;
    DynamicSortingOrderSetting dynamicSortingOrderSetting;

    void MarkDirty() { effect.isDirty = actorSetting.isDirty = dynamicSortingOrderSetting.isDirty = true; }
};

} // namespace SrpEngine::Modules

namespace SrpEngine {
template <> inline constexpr bool isFlags<Modules::AssetMaskFlag> = true;
}
