/*
 * Draws the objects of some layers with a numbered series of shader passes, whose ids are looked
 * up once, at construction.
 */
#include "render/features/projectors/QxRenderObj.h"

#include "render/pipeline/SceneView.h"

namespace Client {

using namespace SrpEngine;

ENGINE_DESCRIBE(QxRenderObj) {}
ENGINE_DESCRIBE(QxFur) {}

// Both ends count: 1 and 12 give twelve ids. The mask is kept by reference, so its owner must
// outlive this object.
QxRenderObj::QxRenderObj(const LayerMask& cullingMask, int firstPass, int lastPass) : cullingMask(cullingMask) {
    for (int pass = firstPass; pass <= lastPass; ++pass) shaderTagIdList.push_back(ShaderNames::Id("Forward" + std::to_string(pass)));
}

void QxRenderObj::Execute(PassEvent, PipelineContext& pipelineContext) {
    SceneDraw{.parts = SceneParts::Solid | SceneParts::Transparent, .tags = shaderTagIdList, .layerMask = cullingMask.value}.Draw(
        pipelineContext);
}

} // namespace Client
