/*
 * Registers a grab of the main camera's picture once opaque things are drawn, and redraws the
 * things of one rendering layer with a single material for authors. The other types here only need
 * their descriptions.
 */
#include "render/features/picture/CameraTextures.h"

#include "render/pipeline/SceneView.h"

namespace Client {

ENGINE_DESCRIBE(GrabCom) {}

void GrabCom::OnEnable() {
    using namespace SrpEngine;
    Features::Instance().AddFeature(*grab, CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques);
}

// Marks cameras in content. It has no effect.
class DepthMapCom final : public ScriptBehaviour {
    ENGINE_TYPE(DepthMapCom, ScriptBehaviour)
};
ENGINE_DESCRIBE(DepthMapCom) {}

} // namespace Client

namespace Old::SRP {

ENGINE_DESCRIBE(DepthMapFeature) {}

} // namespace Old::SRP

namespace SrpEngine::Feature {

ENGINE_DESCRIBE(PVSEditorViewFeature) {}

void PVSEditorViewFeature::Execute(PassEvent passEvent, PipelineContext& pipelineContext) {
    // Waits until transparent things are drawn, so that the marks come after the scene's own
    // picture; without a material nothing is marked.
    if (passEvent != PassEvent::AfterRenderingTransparents || !material) return;
    SceneDraw{.parts = SceneParts::Solid | SceneParts::Transparent,
              .tags = std::span(&ShaderTagIds::Forward, 1),
              .renderingLayerMask = RenderingLayerMask::PVSEditorInVisible,
              .material = material.Get()}
        .Draw(pipelineContext);
}

} // namespace SrpEngine::Feature
