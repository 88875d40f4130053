/*
 * Draws the scene as seen in a plane, either into a target that the caller sets or into the global
 * texture `_ReflectTexture`. SetPlane must come before Execute, which draws nothing without a
 * plane; the other settings are public members or setters and are read at each drawing.
 */
#include "render/features/mirrors/QxReflection.h"

#include "render/pipeline/targets/RenderTextures.h"

namespace Old::SRP {

using namespace SrpEngine;

ENGINE_DESCRIBE(QxReflection) {}

QxReflection::QxReflection(int cullingMask, SceneParts drawTag, RenderingLayerMask renderMask)
    : cullingMask(cullingMask), drawTag(drawTag), renderMask(renderMask) {}

void QxReflection::SetPlane(Transform& plane, float offset, std::optional<Vector3> normalDir) {
    transform = &plane;
    clipPlaneOffset = offset;
    normal = normalDir;
}

// Replaces the pass of an earlier call. A list that is not empty also makes Execute draw without
// object data.
void QxReflection::ImprovePerformance(PropertyName passName) { cheaperTags = {passName.id}; }

void QxReflection::Execute(PassEvent, PipelineContext& pipelineContext) {
    // The reference is weak, so this covers a destroyed plane as well as one never set.
    if (!transform) return;
    Target target = overrideDestRt;
    if (target == Target::None()) {
        static const PropertyName own("_ReflectTexture");
        RenderTextureDescriptor descriptor = RenderTextures::GetColorRtDescriptor(pipelineContext, rtDimensionSize, false);
        descriptor.depthBufferBits = 16;
        target = Target::Of(Targets::GetTemporary(own.id, descriptor));
    }
    SceneView view =
        SceneView::Mirrored(*pipelineContext.camera, normal.value_or(transform->GetUp()), transform->GetPosition(), clipPlaneOffset);
    // A layer shows only if both the camera and this reflection allow it. A mask of -1 has all
    // bits set and leaves the camera's choice as it is.
    view.cullingMask &= cullingMask;
    const SceneDraw draw{.parts = drawTag,
                         .tags = {PassTags::ofCameras, cheaperTags},
                         .renderingLayerMask = renderMask,
                         .hasObjectData = cheaperTags.empty()};
    // If the sky is not drawn, places without things stay transparent instead of taking the
    // camera's colour.
    const Color background = drawTag & SceneParts::Sky ? pipelineContext.camera->backgroundColor : Color::clear;
    view.Show(pipelineContext, target, background, [&] { draw.Draw(pipelineContext); });
}

} // namespace Old::SRP
