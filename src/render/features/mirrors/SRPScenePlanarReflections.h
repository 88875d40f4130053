#pragma once

#include "render/features/Grab.h"
#include "render/features/mirrors/MirrorPicture.h"
#include "render/features/mirrors/PlanarReflectionCullings.h"
#include "render/modules/SRPSceneData.h"
#include "render/pipeline/Features.h"
#include "render/pipeline/SceneView.h"
#include "render/pipeline/settings/SrpFeaturesProfile.h"

namespace SrpEngine::Feature {

// What the ponds of a scene may cost.
class SRPScenePlanarReflectionsSetting : public Components::Control::SrpFeaturesComponent {
    ENGINE_TYPE(SRPScenePlanarReflectionsSetting, SrpFeaturesComponent)

public:
    bool useReflectionTex = false; // things show in them; else only the sky
    bool useRefractionTex = false; // one sees their ground
    bool useDepthTex = false;      // the shore fades
    RtDimensionSize skyReflectionRtSize = RtDimensionSize::Percent50, reflectionRtSize = RtDimensionSize::Percent50,
                    refractionRtSize = RtDimensionSize::Percent50;
    float minShowCullScreenSize = 0.01f;    // smaller ones only show the sky
    float minUpdateSkyRTCullScreenSize = 1; // the sky in them is only renewed while one is larger than this
    int maxReflectNum = 2;
    float cullObjScale = 1; // ponds count as in view if they are nearer than half their length times this
};

// The ponds of a scene: level planes that mirror what stands above them.
class SRPScenePlanarReflections : public Behaviour, public IFeature {
    ENGINE_TYPE(SRPScenePlanarReflections, Behaviour)

public:
    std::vector<Ref<SceneObject>> planars;
    std::vector<int> planarKeys; // of each in the scene's data
    Ref<Modules::SRPSceneData> sceneData;
    bool dayNightOn = false;
    CameraTagFlag cameraFlag = CameraTagFlag::MainCamera;
    int maxReflectNum = 0; // 0: that of the quality

    void AddPlanar(SceneObject& planar, bool isCull); // without `isCull` it always has its picture
    void RemovePlanar(SceneObject& planar);
    void EnableRenderPass() { isRenderPass = true; }
    void DisableRenderPass() { isRenderPass = false; }

    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;
    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override;

private:
    struct PlanarRenderItem {
        WeakRef<Renderer> renderer;
        std::unique_ptr<MirrorPicture> picture = std::make_unique<MirrorPicture>();
    };

    std::vector<PlanarRenderItem> renderList;
    std::vector<Ref<SceneObject>> notCullGo; // those that always have their picture
    PlanarReflectionCullings cullings;
    ViewChoices mirroredChoices;
    const Ref<Grab> refraction = New<Grab>();
    Ref<RenderTexture> skyboxTexture;
    bool isDirty = true, isRenderPass = true, hasPlanarVisible = false;

    void OnEnable() override;
    void OnDisable() override;
    void Initialize();
    void Dispose();
    int FindSceneIndex(size_t planar) const;
    void DrawSky(PipelineContext& pipelineContext, const SRPScenePlanarReflectionsSetting& setting);
    void ChooseMirrored();
    void DrawMirrored(PipelineContext& pipelineContext, const SRPScenePlanarReflectionsSetting& setting, PlanarRenderItem& item);
};

} // namespace SrpEngine::Feature
