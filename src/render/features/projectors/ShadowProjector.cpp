/*
 * Draws a figure from a projector's place into a temporary texture and darkens other things with
 * it. For the main camera this takes two passes: the casters come before the early draw pass, and
 * the shadow is thrown onto the receivers after the opaque objects. For the UI camera only the
 * first is registered, and the receivers' material gets the texture and the matrix instead. The
 * texture lasts until the camera has finished or the component is disabled. Apart from that,
 * OnLateFrame keeps the projector in line with its target and the light.
 */
#include "render/features/projectors/ShadowProjector.h"

#include "core/scene/GameLayers.h"
#include "engine/scene/SceneObject.h"
#include "render/pipeline/targets/RenderTextures.h"
#include "render/scene/SceneOptimize.h"

namespace Client {

using namespace SrpEngine;

static const PropertyName shadowTexture("_ProjectionShadowTexture");

ENGINE_DESCRIBE(ShadowProjector) {
    type.Field("target", &ShadowProjector::target)
        .Field("offset", &ShadowProjector::offset)
        .Field("shadowCaster", &ShadowProjector::shadowCaster)
        .Field("shadowReceive", &ShadowProjector::shadowReceive)
        .Field("shadowCasterMaterialId", &ShadowProjector::shadowCasterMaterialId)
        .Field("shadowReceiveMatrialId", &ShadowProjector::shadowReceiveMatrialId)
        .Field("isUIProjector", &ShadowProjector::isUIProjector)
        .Field("rtDimensionSize", &ShadowProjector::rtDimensionSize)
        .Field("overrideLightForward", &ShadowProjector::overrideLightForward)
        .Field("isReplaceShadow", &ShadowProjector::isReplaceShadow);
}

void ShadowProjector::OnEnable() {
    projector = GetComponent<Projector>();
    Features& features = Features::Instance();
    const CameraTagFlag camera = isUIProjector ? CameraTagFlag::UICamera : CameraTagFlag::MainCamera;
    features.AddFeature(*this, camera, PassEvent::BeforeEarlyDrawPass, {.ignoreQualityCheck = true});
    // A UI projector doesn't read the scene's light; its direction has to come through
    // SetLightForward, as UI3DShadow does it.
    if (isUIProjector) return;
    // The same object is registered for a second event; Execute tells the two apart by the event
    // it is given.
    features.AddFeature(*this, camera, PassEvent::AfterRenderingOpaques, {.ignoreQualityCheck = true});
    UpdateForward();
}

void ShadowProjector::OnDisable() {
    Features::Instance().RemoveFeature(*this);
    EndShadow();
}

// Placing the projector.

void ShadowProjector::SetLightForward(const Vector3& forward) {
    overrideLightForward = forward;
    UpdateForward();
}

Vector3 ShadowProjector::GetSceneLightForward() {
    const SceneObject *main = SceneOptimizeMgr::FindInScene("Main"), *light = SceneOptimizeMgr::FindInScene("Main/Hero light");
    const auto* scene = main ? main->GetComponent<SceneOptimize>() : nullptr;
    if (!scene || !light) return Vector3::zero;
    // The scene's extra rotation is applied first and the light's own after it, so the extra one
    // counts relative to the light.
    return light->transform->GetRotation() * Quaternion::Euler(scene->shadowLightRotation) * Vector3::forward;
}

void ShadowProjector::OnLateFrame() {
    if (!target) return;
    const Vector3 place = target->GetPosition();
    // With the light pointing straight down, (0, -1, 0), an offset of -5 puts the projector 5
    // units above the target.
    transform->SetPosition(place + (overrideLightForward == Vector3::zero ? lightForward : overrideLightForward) * offset);
    // With a negative offset this looks along the light. Taking the target's up keeps the
    // projector's roll tied to the figure.
    transform->LookAt(place, target->GetUp());
}

// Drawing a frame.

void ShadowProjector::Execute(ProcessStep step, PipelineContext&) {
    // Not sooner, because the receivers' material may read the texture until the camera is done.
    if (step == ProcessStep::CamerRenderEnd) EndShadow();
}

void ShadowProjector::Execute(PassEvent passEvent, PipelineContext& pipelineContext) {
    if (!projector) return;
    if (passEvent == PassEvent::BeforeEarlyDrawPass)
        DrawCasters(pipelineContext);
    else if (shadow && shadowReceive)
        SceneView::From(*projector, *pipelineContext.camera)
            .Throw(pipelineContext, ShowShadow(), {.parts = SceneParts::Solid, .renderingLayerMask = RenderingLayerMask::ShadowReceive});
}

void ShadowProjector::DrawCasters(PipelineContext& pipelineContext) {
    RenderTextureDescriptor descriptor = RenderTextures::GetColorRtDescriptor(pipelineContext, rtDimensionSize, false);
    // A shadow needs a single channel, so the colour format of the camera's descriptor is
    // replaced.
    descriptor.colorFormat = RenderTextureFormat::R8;
    // Gives back a texture still held from an earlier draw before the reference to it is
    // overwritten.
    EndShadow();
    shadow = RenderTexture::GetTemporary(descriptor);
    SceneDraw casters{.parts = SceneParts::Solid | SceneParts::Transparent,
                      .renderingLayerMask = RenderingLayerMask::ShadowCaster,
                      .hasObjectData = false,
                      .material = isReplaceShadow ? shadowCaster.Get() : nullptr};
    SceneView light = SceneView::From(*projector, *pipelineContext.camera);
    // On screens the casters are picked by their layer instead of the ShadowCaster rendering mask,
    // and only transparent parts are drawn.
    if (isUIProjector) {
        light.cullingMask = LayerMask::Bit(GameLayers::UI3D);
        casters.parts = SceneParts::Transparent;
        casters.renderingLayerMask = RenderingLayerMask::Default | RenderingLayerMask::DefaultMidLod;
    }
    light.Show(pipelineContext, Target::Of(*shadow), Color::clear, [&] { casters.Draw(pipelineContext); });
    // No second pass follows for the UI camera, so the receivers need the light's matrix as well
    // to find their place in the texture.
    if (isUIProjector && shadowReceive) light.SetMatrix(ShowShadow());
}

// Callers must check shadowReceive first, since it is dereferenced here.
Material& ShadowProjector::ShowShadow() const {
    shadowReceive->SetTexture(shadowTexture, shadow.Get());
    return *shadowReceive;
}

void ShadowProjector::EndShadow() {
    if (!shadow) return;
    // The material lets go before the texture returns to the pool, where someone else may get it.
    if (shadowReceive) shadowReceive->SetTexture(shadowTexture, nullptr);
    RenderTexture::ReleaseTemporary(shadow.Get());
    shadow = nullptr;
}

} // namespace Client
