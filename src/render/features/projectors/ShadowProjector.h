#pragma once

#include "core/LateTurn.h"
#include "engine/graphics/renderers/Projector.h"
#include "engine/scene/ScriptBehaviour.h"
#include "render/pipeline/Features.h"
#include "render/pipeline/SceneView.h"

namespace Client {

using SrpEngine::AttributeFlag, SrpEngine::PassEvent, SrpEngine::PipelineContext, SrpEngine::ProcessStep;

// Throws the shadow of a single figure, for which the scene's shadows are too coarse, through the projector beside it. On screens, the
// things that it shall darken use the material `shadowReceive` themselves.
class ShadowProjector : public ScriptBehaviour, public SrpEngine::IFeature {
    ENGINE_TYPE(ShadowProjector, ScriptBehaviour)

public:
    static constexpr int lateTurn = LateTurn::Shades;

    Ref<Transform> target;
    float offset = 0;                                           // from there along the light; negative: above
    Ref<Material> shadowCaster, shadowReceive;                  // draw the figure as the light sees it, and what it darkens
    int shadowCasterMaterialId = 0, shadowReceiveMatrialId = 0; // for scripts
    bool isUIProjector = false;
    SrpEngine::RtDimensionSize rtDimensionSize = SrpEngine::RtDimensionSize::Full;
    Vector3 overrideLightForward, lightForward; // the light's direction; the first one wins, unless it is 0
    bool isReplaceShadow = true;                // else the figure is drawn as it looks

    void SetTarget(Transform* followed) { target = followed; }
    void SetLightForward(const Vector3& forward);
    void UpdateForward() { lightForward = GetSceneLightForward(); }
    static Vector3 GetSceneLightForward(); // 0 if the scene does not say

    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;
    void Execute(PassEvent passEvent, PipelineContext& pipelineContext) override;
    AttributeFlag GetAttributeFlag(PipelineContext&) override { return AttributeFlag::None; }

private:
    WeakRef<Projector> projector;
    Ref<RenderTexture> shadow; // while a camera draws

    void OnEnable() override;
    void OnLateFrame() override;
    void OnDisable() override;
    void DrawCasters(PipelineContext& pipelineContext);
    Material& ShowShadow() const; // by the receivers' material
    void EndShadow();
};

} // namespace Client
