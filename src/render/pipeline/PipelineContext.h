#pragma once

#include "core/Profilings.h"
#include "engine/graphics/pipeline/CommandBuffer.h"
#include "engine/graphics/pipeline/RenderContext.h"
#include "engine/graphics/scene/ViewChoices.h"
#include "render/pipeline/Flags.h"
#include "render/pipeline/cameras/CameraValues.h"

#include <map>

namespace SrpEngine {

class ClusterSetting;
class FeaturesSettings;
class LodSetting;
class PipelineOptimizeSetting;
class PipelineResources;
class VukRenderPipelineAsset;
struct PipelineAnalyzeSetting;
struct PipelinePostProcessingSetting;
struct PipelineQualitySetting;
struct PipelineShadowSetting;
namespace Components::Control {
class SrpFeaturesProfile;
}
namespace Culling {
class CullingSetting;
}
namespace Modules {
class ModulesSetting;
}
namespace Terrain {
class TerrainSetting;
}

// The steps of a frame: its begin, three for each camera, its end; and the end of the pipeline.
enum class ProcessStep {
    MonitorRenderBegin = 0, // before any camera; settings are up to date
    CameraRenderBegin = 1,
    CamerRender = 2, // its view is set, what it sees is known
    CamerRenderEnd = 3,
    MonitorRenderEnd = 4,
    PipelineDispose = 5,
};
ENGINE_ENUM(ProcessStep, MonitorRenderBegin, CameraRenderBegin, CamerRender, CamerRenderEnd, MonitorRenderEnd, PipelineDispose)

// What a camera needs from the pipeline.
enum class AttributeFlag {
    None = 0,
    Intermediate = 1, // it draws into a texture that effects can read
    DepthMap = 2,
    SingleInPassEvent = 4, // of several features of this class, only the first one runs
    IncludeTransparentDepthMap = 8,
    ExpensivePreDepthMap = 16, // before anything is coloured
};
ENGINE_ENUM(AttributeFlag, None, Intermediate, DepthMap, SingleInPassEvent, IncludeTransparentDepthMap, ExpensivePreDepthMap)
template <> inline constexpr bool isFlags<AttributeFlag> = true;

// What a camera is for, by the tag of its object. Cameras of editors never occur.
enum class CameraTag { Untagged = 0, SceneCamera = 1, PreviewCamera = 2, MainCamera = 3, UICamera = 4, UISceneCamera = 5 };
ENGINE_ENUM(CameraTag, Untagged, SceneCamera, PreviewCamera, MainCamera, UICamera, UISceneCamera)

struct PipelineContext;

// Takes part in the steps of a frame.
class IExecute {
public:
    virtual void Execute(ProcessStep step, PipelineContext& pipelineContext) = 0;
    virtual AttributeFlag GetAttributeFlag(PipelineContext&) { return AttributeFlag::None; } // what it needs of the context's camera

protected:
    ~IExecute() = default;
};

// Everything that the steps of a frame share.
struct PipelineContext {
    using ProfilingLevel = Analyze::ProfilingLevel;
    struct TargetMark { // the state of the targets at some moment, see `RenderTarget`
        size_t states = 0;
        unsigned steps = 0;
    };

    VukRenderPipelineAsset& setting;

    // Settings of this frame. They are never null: what the asset does not name has its defaults.
    const PipelineResources* resources = nullptr;
    Components::Control::SrpFeaturesProfile* srpFeaturesSettings = nullptr;
    FeaturesSettings* featuresSetting = nullptr;
    ClusterSetting* clusterSetting = nullptr;
    Culling::CullingSetting* cullingSetting = nullptr;
    LodSetting* lodSetting = nullptr;
    Modules::ModulesSetting* modulesSetting = nullptr;
    Terrain::TerrainSetting* terrainSetting = nullptr;
    PipelineOptimizeSetting* optimize = nullptr;
    PipelineQualitySetting* quality = nullptr;
    PipelinePostProcessingSetting* postProcessing = nullptr;
    PipelineShadowSetting* shadowSetting = nullptr;
    PipelineAnalyzeSetting* analyzeSetting = nullptr;

    RenderContext* context = nullptr;

    // The main camera's last depth map and its view at that time, for culling. See `HizGenerator`.
    RenderTexture* lastHizMipmap = nullptr;
    Matrix4x4 lastVpMatrix;

    // The camera that is drawn.
    Camera* camera = nullptr;
    int cameraRenderIndex = -1; // its place in the frame
    CameraTag cameraTag = CameraTag::Untagged;
    ViewChoices choices; // what modules decide for this one view, at `CameraRenderBegin`
    CullingResults cullingResults;
    int mainLightIndex = -1; // among its visible lights
    int additionalLightCount = 0;
    AttributeFlag curCameraAtrributeFlag = {};   // what it needs,
    AttributeFlag nextCamerasAttributeFlag = {}; // those after it,
    AttributeFlag camerasAttributeFlag = {};     // and both
    CameraValues cameraValues;                   // that shaders read until it ends

    explicit PipelineContext(VukRenderPipelineAsset& setting) : setting(setting) {}

    bool IsMainCamera() const { return cameraTag == CameraTag::MainCamera; }
    bool IsUICamera() const { return cameraTag == CameraTag::UICamera; }
    bool IsUISceneCamera() const { return cameraTag == CameraTag::UISceneCamera; }

    void AssemblySetting();                                    // takes over the settings for this frame
    void SetCamera(Camera* drawn);                             // with its tag
    Material* TryGetSharedMaterial(const Ref<Shader>& shader); // one for each shader in the whole pipeline; null without a shader
    void OnPipelineDispose();

    // Runs commands at once, in a buffer of this name.
    template <class F> void Record(std::string_view name, F&& record) {
        const Ref<CommandBuffer> buffer = CommandBuffer::Get(name);
        record(*buffer);
        context->Execute(*buffer);
        CommandBuffer::Release(buffer);
    }

    // Runs a part of the frame. An error only ends that part: it is logged and the targets are restored, so that the picture stays whole.
    template <class F> void Guard(std::string_view name, F&& part) {
        const TargetMark before = MarkTargets();
        try {
            part();
        } catch (const std::exception& error) {
            Recover(name, error, before);
        }
    }
    // Does the same in a profiler section of this name.
    template <class F> void Run(std::string_view name, ProfilingLevel level, F&& part) {
        Analyze::Profilings::Begin(name, level);
        Guard(name, part);
        Analyze::Profilings::End(name, level);
    }

private:
    std::map<int, Ref<Material>> sharedMaterials; // by the shader's instance id

    static TargetMark MarkTargets();
    void Recover(std::string_view name, const std::exception& error, const TargetMark& before);
};

} // namespace SrpEngine
