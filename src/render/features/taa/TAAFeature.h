#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/volume/Volume.h"
#include "engine/scene/ScriptBehaviour.h"
#include "render/pipeline/Features.h"
#include "render/pipeline/settings/SrpFeaturesProfile.h"

namespace SrpEngine {

// How one frame of the main camera is shifted, and where it looked in the one before.
struct TAAData {
    Vector2 sampleOffset; // shares of the picture
    Matrix4x4 projOverride, porjPreview, viewPreview;
};

// Shifts the main camera's view by parts of a pixel, differently in each frame. If there are several, only the first one does.
class CameraSettingPass : public Sys::Object, public IFeature {
    ENGINE_TYPE(CameraSettingPass, Sys::Object)

public:
    const std::shared_ptr<TAAData> taaData = std::make_shared<TAAData>();

    ~CameraSettingPass() override { End(); } // also amid a picture

    using IFeature::Execute;
    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::None; }

private:
    static inline WeakRef<Camera> shifted;
    static inline std::optional<Matrix4x4> ownProjection; // that somebody else has set
    Matrix4x4 previewView, previewProj;                   // not shifted

    void Begin(Camera& camera, float spread);
    void End();
};

namespace Taa {

struct Utils {
    static Vector2 GenerateRandomOffset(); // -0.5 to 0.5 pixels: one of eight, in turn
    static Matrix4x4 GetJitteredProjectionMatrix(const Camera& camera, const Vector2& offset);
};

// Lays the frame over what the frames before have shown at the same places.
class TAAPass : public Sys::Object, public IFeature {
    ENGINE_TYPE(TAAPass, Sys::Object)

public:
    explicit TAAPass(std::shared_ptr<const TAAData> taaData);
    ~TAAPass() override { Clear(); }

    void Clear(); // lets go of the pictures

    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;
    void AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::DepthMap | AttributeFlag::SingleInPassEvent; }

private:
    const std::shared_ptr<const TAAData> taaData;
    const Ref<Material> material;
    std::array<Ref<RenderTexture>, 2> historyBuffer; // the last frame's, then this one's
    int lastFrame = 0;

    bool Fit(const RenderTextureDescriptor& descriptor); // false: there is nothing to go on from
};

} // namespace Taa

// How the main camera's edges are smoothed.
class TAAPassSetting : public Components::Control::SrpFeaturesComponent {
    ENGINE_TYPE(TAAPassSetting, SrpFeaturesComponent)

public:
    int quality = 0;                                     // 0 high to 2 low: how well moving things lose their trails
    float spread = 1;                                    // of the shifts, in pixels
    float feedback = 0;                                  // the share of the frames before
    RtDimensionSize rtSize = RtDimensionSize::Percent50; // of the pictures that are kept
};

// The settings of `TAAPassSetting`, for volumes.
class TemporalAntiAliasing : public Rendering::VolumeComponent {
    ENGINE_TYPE(TemporalAntiAliasing, Rendering::VolumeComponent)

public:
    int quality = 0;
    Rendering::VolumeParameter<float> spread{1, 0, 1}, feedback{0, 0, 1};

    bool IsActive() const { return feedback.overrideState && feedback.GetValue() > 0; }
    bool IsTileCompatible() const { return false; }
};

// Smooths edges over time while it is on. It names its object "TAA".
class TAAFeature : public ScriptBehaviour {
    ENGINE_TYPE(TAAFeature, ScriptBehaviour)

    Ref<CameraSettingPass> cameraSettingPass;
    Ref<Taa::TAAPass> taaPass;

    void OnEnable() override;
    void OnDisable() override;
};

} // namespace SrpEngine
