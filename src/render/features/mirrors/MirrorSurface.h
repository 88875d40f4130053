#pragma once

#include "core/LateTurn.h"
#include "render/features/QxFeaturesSettings.h"
#include "render/features/mirrors/MirrorPicture.h"
#include "render/features/mirrors/QxReflection.h"

namespace Client {

using Old::SRP::QxReflection, SrpEngine::SceneParts;
using SrpEngine::AttributeFlag, SrpEngine::CameraTagFlag, SrpEngine::PassEvent, SrpEngine::PipelineContext, SrpEngine::ProcessStep;

// Base of things that show what they mirror. The picture is drawn for each camera, while the thing may be seen and the quality's record of
// the feature's name allows it.
class MirrorSurface : public Behaviour, public SrpEngine::IFeature {
    ENGINE_TYPE(MirrorSurface, Behaviour)

public:
    static constexpr int lateTurn = LateTurn::Shades; // cameras stand where they will draw from

    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;
    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::None; }

protected:
    struct Glass {
        WeakRef<Renderer> renderer;
        PropertyName texture; // of its own material
        RenderTextureFormat format;
    };

    const Ref<QxReflection> reflection = New<QxReflection>(-1, SceneParts::All);
    std::optional<Glass> glass; // what shows the picture. None: it is a global texture, which all such things share

    void SetShown(bool isWanted, CameraTagFlag cameras, const char* featureName);
    void Hide();
    bool IsInView(const Camera& camera) const;
    Vector3 GetGap(const Camera& camera) const; // along the axes, between the camera and the thing's box

    void OnDisable() override { Hide(); }
    void OnDestroy() override;

private:
    bool isShown = false;
    std::string_view feature;
    SrpEngine::Feature::MirrorPicture picture;

    Bounds GetBounds() const; // of the first thing drawn here or below
    virtual int GetCullingMask(const Camera& camera) const { return camera.cullingMask; }
};

} // namespace Client
