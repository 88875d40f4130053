/*
 * Draws the scene through views that differ from the camera's own, such as mirror images and
 * projectors. A SceneView holds a pair of matrices, culls with them and makes them current for
 * shaders in Begin. A SceneDraw knows nothing of the view: it draws with the camera and culling
 * results that the context holds at that moment, so these must suit the view before Draw is
 * called.
 */
#include "render/pipeline/SceneView.h"

#include "engine/graphics/Shader.h"
#include "render/modules/instances/GPUInstances.h"

namespace SrpEngine {

// The order matters: the sky comes after solid things, so that it need only fill what they leave
// open, and transparent things blend over both.
void SceneDraw::Draw(PipelineContext& pipelineContext) const {
    if (parts & SceneParts::Solid) {
        Draw(pipelineContext, opaqueQueues, SortingCriteria::Opaque);
        // Instances count as part of the `Default` layer, so a draw without it leaves them out.
        if (renderingLayerMask & RenderingLayerMask::Default)
            Modules::GPUInstances::Instance().Draw(pipelineContext, tags, layerMask, material);
    }
    if (parts & SceneParts::Sky) RenderPipelineUtil::DrawSkybox(pipelineContext);
    if (parts & SceneParts::Transparent) Draw(pipelineContext, transparentQueues, SortingCriteria::Transparent);
}

void SceneDraw::Draw(const PipelineContext& pipelineContext, RenderQueueRange queues, int sorting) const {
    DrawingSettings drawing = RenderPipelineUtil::CreateDrawingSettings(pipelineContext, tags, sorting);
    if (!hasObjectData) drawing.perObjectData = 0;
    drawing.overrideMaterial = material;
    pipelineContext.context->DrawRenderers(
        pipelineContext.cullingResults, drawing,
        RenderPipelineUtil::CreateFilteringSettings(pipelineContext, queues, renderingLayerMask, layerMask));
}

SceneView SceneView::Mirrored(const Camera& camera, const Vector3& normal, const Vector3& point, float clipPlaneOffset) {
    const Plane plane = Plane::Through(point, Maths::Normalize(normal));
    const float values[] = {plane.normal.x, plane.normal.y, plane.normal.z, plane.distance};
    Matrix4x4 mirror;
    // Subtracting 2 * n * n from the identity, distance column included, gives a reflection. For a
    // plane with normal (0, 1, 0) and distance -2, y becomes -y + 4, so a point at height 5 lands
    // at -1.
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 4; ++column) mirror(row, column) -= 2 * values[row] * values[column];
    // The mirror is applied to the world before the camera's view. This turns the winding of
    // triangles round, hence the `true` below, which makes Begin invert culling.
    const Matrix4x4 view = camera.GetWorldToCameraMatrix() * mirror;
    // A plane goes into view space by the inverse transpose of the view matrix. Taking the offset
    // from its distance moves it along the normal, so 0.1 shifts a floor at height 0 to 0.1.
    const Vector4 nearPlane = view.Inverse().Transpose() * Vector4{values[0], values[1], values[2], values[3] - clipPlaneOffset};
    return {view, camera.CalculateObliqueMatrix(nearPlane), camera.cullingMask, true};
}

SceneView SceneView::From(const Projector& projector, const Camera& camera) {
    const auto& [fieldOfView, aspect, near, far] =
        std::tie(projector.fieldOfView, projector.aspectRatio, projector.nearClipPlane, projector.farClipPlane);
    // The size is half the height: 5 with an aspect of 2 spans -10 to 10 across and -5 to 5
    // upwards.
    const float height = projector.orthographicSize, width = height * aspect;
    // Uses a scale of one, so that the scale of the projector's object does not distort the view.
    const Matrix4x4 pose = Matrix4x4::TRS(projector.transform->GetPosition(), projector.transform->GetRotation(), Vector3::one);
    return {Matrix4x4::Scale({1, 1, -1}) * pose.Inverse(),
            projector.orthographic ? Matrix4x4::Ortho(-width, width, -height, height, near, far)
                                   : Matrix4x4::Perspective(fieldOfView, aspect, near, far),
            camera.cullingMask};
}

SceneView SceneView::WithFieldOfView(const Camera& camera, float fieldOfView) {
    // A field of view has no meaning without perspective, so the camera's own projection is kept.
    if (camera.orthographic) return {camera.GetWorldToCameraMatrix(), camera.GetProjectionMatrix(), camera.cullingMask};
    Matrix4x4 projection = Matrix4x4::Perspective(fieldOfView, camera.GetAspect(), camera.nearClipPlane, camera.farClipPlane);
    // Perspective builds a symmetric projection. If the camera's is off-centre, these two terms
    // must be carried over, or the picture would shift against the camera's.
    const Matrix4x4 own = camera.GetProjectionMatrix();
    for (const int row : {0, 1}) projection(row, 2) = own(row, 2); // where the picture's middle lies
    return {camera.GetWorldToCameraMatrix(), projection, camera.cullingMask};
}

CullingResults SceneView::Cull(const PipelineContext& pipelineContext) const {
    // Starts from the context's camera and replaces what belongs to the view. The planes derive
    // from the matrix, so that has to be set first. Shadow casters are not asked for.
    CullingParameters parameters = pipelineContext.camera->GetCullingParameters();
    parameters.cullingMatrix = projection * view;
    parameters.planes = GeometryUtility::CalculateFrustumPlanes(parameters.cullingMatrix);
    parameters.cullingMask = cullingMask;
    parameters.options = CullingParameters::Lights;
    parameters.isOwnView = false;
    parameters.choices = choices;
    return pipelineContext.context->Cull(parameters);
}

void SceneView::Begin(PipelineContext& pipelineContext) const {
    static const PropertyName params("CameraParams");
    // Reads the current vector so that only `w` changes and the other three components survive.
    Vector4 values = Shader::Globals().GetVector(params);
    values.w = 0; // this is not the main camera's own view
    // The eye comes from the inverse view, so a mirrored one is the reflected camera: at height 3
    // above a floor at 0 it lies at -3. Culling is set for plain views too, which ends an
    // inversion left by a mirrored one.
    pipelineContext.Record("SceneView", [&](CommandBuffer& buffer) {
        const Vector3 eye = view.Inverse().GetPosition();
        buffer.SetGlobalVector(params, values);
        buffer.SetViewProjection(view, projection);
        buffer.SetGlobalVector("_WorldSpaceCameraPos", {eye.x, eye.y, eye.z, 1});
        buffer.SetInvertCulling(isMirrored);
    });
}

void SceneView::BeginTarget(PipelineContext& pipelineContext, const Target& target, const Color& background) {
    const RenderBufferAction clears{RenderBufferType::Color, RenderBufferActionType::NoLoad_Store, ClearFlag::All, background};
    RenderTarget::Instance().PushColorAndDepthRt(pipelineContext, target, target, clears, RenderBufferAction::DepthMemoryless);
}

// Begin is not called: receivers are culled by this view but drawn in the one already set, and
// this view reaches them only through the material. `receivers` is a copy, so the caller's draw
// keeps its own material.
void SceneView::Throw(PipelineContext& pipelineContext, Material& material, SceneDraw receivers) const {
    // Has to stay in scope until the draw is done, which reads the culling results from the
    // context.
    const OtherResults other(pipelineContext, Cull(pipelineContext));
    SetMatrix(material);
    receivers.material = &material;
    receivers.hasObjectData = false;
    receivers.Draw(pipelineContext);
}

} // namespace SrpEngine
