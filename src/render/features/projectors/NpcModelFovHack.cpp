/*
 * Draws the transparent objects of chosen layers with a field of view of their own, just before
 * the main camera's post-processing. The component registers the drawing feature while enabled;
 * the feature refers to the component's own fields, so it must not outlive the component.
 */
#include "render/features/projectors/NpcModelFovHack.h"

namespace Client {

using namespace SrpEngine;

ENGINE_DESCRIBE(QxFovHack) {}
ENGINE_DESCRIBE(NpcModelFovHack) { type.Field("fieldOfView", &NpcModelFovHack::fieldOfView).Field("cullMask", &NpcModelFovHack::cullMask); }

void NpcModelFovHack::OnEnable() {
    Features::Instance().AddFeature(*feature, CameraTagFlag::MainCamera, PassEvent::BeforeRenderingPostProcessing);
}

void QxFovHack::Execute(PassEvent, PipelineContext& pipelineContext) {
    SceneView view = SceneView::WithFieldOfView(*pipelineContext.camera, fieldOfView);
    view.cullingMask = cullMask.value; // the camera itself mostly leaves them out
    const SceneDraw figures{.parts = SceneParts::Transparent, .renderingLayerMask = RenderingLayerMask::Default};
    view.Show(pipelineContext, [&] { figures.Draw(pipelineContext); });
}

} // namespace Client
