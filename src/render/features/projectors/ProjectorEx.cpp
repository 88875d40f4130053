/*
 * Draws a projector's material over the solid or the transparent objects that its view reaches, as
 * the current camera sees them.
 */
#include "render/features/projectors/ProjectorEx.h"

#include "render/pipeline/SceneView.h"
#include "render/pipeline/passes/ShaderConstants.h"

namespace Old::SRP {

using namespace SrpEngine;

ENGINE_DESCRIBE(ProjectorEx) {}

void ProjectorEx::Execute(PassEvent, PipelineContext& pipelineContext) {
    if (!projector || !projector->material) return;
    // ignoreLayers names what to skip, so it is inverted: with only bit 2 set, every layer but 2
    // is drawn.
    SceneView::From(*projector, *pipelineContext.camera)
        .Throw(pipelineContext, *projector->material,
               {.parts = isTransparent ? SceneParts::Transparent : SceneParts::Solid, .layerMask = ~projector->ignoreLayers});
}

} // namespace Old::SRP
