#pragma once

#include "core/SRPEngine.h"
#include "core/Singleton.h"
#include "engine/graphics/pipeline/EffectPasses.h"
#include "render/pipeline/PipelineContext.h"

namespace SrpEngine {

// Where in a camera's picture features run.
enum class PassEvent {
    BeforeEarlyDrawPass = 0, // before the camera's target is bound
    AfterRenderingOpaques = 1,
    BeforeRenderingTransparents = 2,
    AfterRenderingTransparents = 3,
    BeforeRenderingPostProcessing = 4,
    AfterRenderingPostProcessing = 5,
};
ENGINE_ENUM(PassEvent, BeforeEarlyDrawPass, AfterRenderingOpaques, BeforeRenderingTransparents, AfterRenderingTransparents,
            BeforeRenderingPostProcessing, AfterRenderingPostProcessing)

// Several `CameraTag`s, each as 1 << tag.
enum class CameraTagFlag {
    None = 0,
    Untagged = 1,
    SceneCamera = 2,
    PreviewCamera = 4,
    MainCamera = 8,
    UICamera = 16,
    UISceneCamera = 32,
};
ENGINE_ENUM(CameraTagFlag, None, Untagged, SceneCamera, PreviewCamera, MainCamera, UICamera, UISceneCamera)
template <> inline constexpr bool isFlags<CameraTagFlag> = true;

// An effect that components or assets switch on and off. Its class must have an `ENGINE_TYPE`, whose full name is its entry in the profile.
class IFeature : public IExecute {
public:
    // Adds the passes of an effect on the picture. The frame binds their targets and restores the others afterwards, also after an error.
    virtual void AddPasses(EffectPasses&, PipelineContext&) {}

    // Features of another kind override these two and draw by themselves.
    void Execute(ProcessStep, PipelineContext&) override {}
    virtual void Execute(PassEvent passEvent, PipelineContext& pipelineContext);
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override = 0;
    virtual const Type& GetType() const = 0;

protected:
    ~IFeature() = default;
};

// Decides during the game whether a feature runs.
class IFeatureTrigger {
public:
    virtual bool OnCheckTrigger(PipelineContext& pipelineContext) = 0;

protected:
    ~IFeatureTrigger() = default;
};

// Draws a sky in place of the camera's own.
class ISkybox {
public:
    virtual void Draw(PipelineContext& pipelineContext) = 0;

protected:
    ~ISkybox() = default;
};

struct FeatureOptions {
    std::string_view featureName = {};         // its quality gate in `FeaturesSettings`; without a name the profile's entry for its class
    IFeatureTrigger* featureTrigger = nullptr; // asked once a frame
    bool ignoreQualityCheck = false;
};

// The registered render features. Changes while they run take effect in the next frame, but a removed feature does not run again.
class Features : public Singleton<Features>, public EngineModule, public IExecute {
    ENGINE_TYPE(Features, Singleton<Features>)

public:
    // A feature may have several pass events. Whoever adds it must remove it before it is destroyed.
    void AddFeature(IFeature& feature, CameraTagFlag cameraTagFlag, PassEvent passEvent, const FeatureOptions& options = {});
    void AddFeature(IFeature& feature, Camera* camera, PassEvent passEvent, const FeatureOptions& options = {});
    void RemoveFeature(const IFeature& feature); // from all pass events

    void SetOverrideSkybox(ISkybox* skybox) { overrideSkybox = skybox; } // null: the camera's own
    ISkybox* GetOVerrideSkybox() const { return overrideSkybox; }

    void Dispose() override;

    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;
    void Execute(PassEvent passEvent, PipelineContext& pipelineContext);
    bool IsAnyRunning(PassEvent passEvent, PipelineContext& pipelineContext); // for the context's camera
    AttributeFlag GetAttributeFlag(PipelineContext& pipelineContext) override;

private:
    struct FeatureItem {
        IFeature* feature;
        PassEvent passEvent;
        CameraTagFlag cameraTagFlag;
        WeakRef<Camera> camera;
        bool isMainCamera; // when it was added: then it follows the main camera's role to other cameras
        std::string featureName;
        IFeatureTrigger* featureTrigger;
        bool ignoreQualityCheck;

        bool isRemoved = false;
        int triggerFrame = -1; // in which the trigger gave this answer
        bool triggerAnswer = false;
    };
    std::vector<FeatureItem> items, waitingItems;
    std::vector<const Type*> ranInPass; // those that run once in a pass event
    int walks = 0;                      // through the items, one inside the other
    ISkybox* overrideSkybox = nullptr;

    void Add(FeatureItem item);
    // Visits all features, or those of one pass event.
    template <class F> void Walk(PipelineContext& pipelineContext, std::optional<PassEvent> passEvent, F&& visit);
    template <class Moment> static void Run(const FeatureItem& item, Moment moment, PipelineContext& pipelineContext);
    void ApplyChanges();
    static bool IsVisitCamera(const FeatureItem& item, const PipelineContext& pipelineContext);
    static bool IsQualityOpen(const FeatureItem& item, const PipelineContext& pipelineContext);
    static bool IsTrigger(FeatureItem& item, PipelineContext& pipelineContext);
    static bool IsExecuteInPass(FeatureItem& item, PipelineContext& pipelineContext);
};

} // namespace SrpEngine
