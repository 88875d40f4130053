/*
 * Registers a mirroring thing with the pipeline while a derived class wants it shown, and draws
 * its reflection for each camera. SetShown adds or removes the feature; Execute with a pass event
 * sets up the shared QxReflection from the quality's settings and lets it draw. With a glass the
 * result goes into a MirrorPicture on a clone of the renderer's material, without one into the
 * reflection's global texture. The picture ends with the camera's rendering, or earlier through
 * Hide.
 */
#include "render/features/mirrors/MirrorSurface.h"

#include "engine/graphics/renderers/Renderer.h"
#include "render/looks/MaterialMgr.h"
#include "render/pipeline/cameras/CameraUtility.h"
#include "render/pipeline/targets/RenderTextures.h"

namespace Client {

using SrpEngine::CameraUtility, SrpEngine::Features, SrpEngine::RenderTextures;

ENGINE_DESCRIBE(MirrorSurface) {}

void MirrorSurface::SetShown(bool isWanted, CameraTagFlag cameras, const char* featureName) {
    // Callers may repeat their wish every frame; only a change reaches Features.
    if (isWanted == isShown) return;
    if (!isWanted) return Hide();
    isShown = true;
    feature = featureName;
    Features::Instance().AddFeature(*this, cameras, PassEvent::BeforeEarlyDrawPass, {.featureName = feature});
}

void MirrorSurface::Hide() {
    // OnDisable calls this even if nothing was ever shown, so the feature is removed only if it
    // had been added.
    if (std::exchange(isShown, false)) Features::Instance().RemoveFeature(*this);
    picture.End();
}

void MirrorSurface::OnDestroy() {
    // Execute puts a cloned material on the renderer, and this gives it the shared ones back.
    if (glass) MaterialMgr::Instance().ResumeSharedMaterials(glass->renderer.Get());
}

Bounds MirrorSurface::GetBounds() const {
    const auto* renderer = GetComponentInChildren<Renderer>();
    // With nothing to draw, a box of size one around its own position stands in.
    return renderer ? renderer->GetBounds() : Bounds::FromSize(transform->GetPosition(), Vector3::one);
}

bool MirrorSurface::IsInView(const Camera& camera) const {
    return GeometryUtility::TestPlanesAABB(CameraUtility::GetFrustumPlanes(camera), GetBounds());
}

Vector3 MirrorSurface::GetGap(const Camera& camera) const {
    const Bounds box = GetBounds();
    // On an axis where the camera is 5 from the centre and the box reaches 2, the gap is 3; within
    // the box's reach it is 0. The length of the vector is therefore the distance to the box's
    // surface, and 0 inside.
    return Vector3::Each([](float away, float extent) { return std::max(std::abs(away) - extent, 0.0f); },
                         camera.transform->GetPosition() - box.center, box.extents);
}

void MirrorSurface::Execute(ProcessStep step, PipelineContext&) {
    if (step == ProcessStep::CamerRenderEnd) picture.End();
}

void MirrorSurface::Execute(PassEvent passEvent, PipelineContext& pipelineContext) {
    const auto* settings = Cast<QxFeaturesSettings>(pipelineContext.featuresSetting); // others keep other records by this name
    const auto setting =
        settings ? static_cast<const WaterReflectionSetting&>(*settings->GetFeatureSetting(feature)) : WaterReflectionSetting();
    // Set anew at each call, as one reflection serves all cameras and their masks differ.
    reflection->cullingMask = GetCullingMask(*pipelineContext.camera);
    reflection->renderMask = setting.reflectionRenders;
    reflection->rtDimensionSize = setting.reflectionSize;
    if (!glass) return reflection->Execute(passEvent, pipelineContext);
    Renderer* renderer = glass->renderer.Get();
    // A camera that leaves out the glass's layer would not show the picture, so the cost of
    // drawing it is saved.
    if (!renderer || !(pipelineContext.camera->cullingMask & LayerMask::Bit(renderer->sceneObject->layer))) return;
    Material* material = MaterialMgr::Instance().GetClonedMaterial(renderer); // a new one if somebody has ended the last
    if (!material) return;
    RenderTextureDescriptor descriptor = RenderTextures::GetColorRtDescriptor(pipelineContext, setting.reflectionSize, false);
    descriptor.colorFormat = RenderTexture::Supports(glass->format) ? glass->format : RenderTextureFormat::Default;
    descriptor.depthBufferBits = 16;
    picture.Begin(*material, glass->texture, descriptor, [&](const Target& target) {
        // Begin shows the picture only after this has run, so the glass does not read it while it
        // is being drawn. The target is reset afterwards, because the picture is released later
        // and the reflection must not keep it.
        reflection->overrideDestRt = target;
        reflection->Execute(passEvent, pipelineContext);
        reflection->overrideDestRt = Target::None();
    });
}

} // namespace Client
