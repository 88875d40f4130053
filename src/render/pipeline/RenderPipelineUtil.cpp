/*
 * Turns the context's camera and settings into parameters for culling, sorting and filtering, and
 * puts finished pictures on their target. The Create functions only fill structures for a later
 * DrawRenderers call, so the camera, its lights and the frame's settings must be known before.
 * Full-screen draws are recorded into a command buffer: BlitToBackBuffer executes it itself, while
 * DrawFullScreen leaves that to its caller.
 */
#include "render/pipeline/RenderPipelineUtil.h"

#include "engine/graphics/geometry/Mesh.h"
#include "engine/object/ForGood.h"
#include "engine/platform/Debug.h"
#include "render/modules/SRPQualityUtility.h"
#include "render/pipeline/Features.h"
#include "render/pipeline/passes/ShaderConstants.h"
#include "render/pipeline/settings/PipelineOptimizeSetting.h"
#include "render/pipeline/settings/PipelineShadowSetting.h"
#include "render/pipeline/targets/RenderTarget.h"

namespace SrpEngine {

CullingResults RenderPipelineUtil::GetCullingResults(const PipelineContext& pipelineContext, bool isSimpleCull) {
    CullingParameters parameters = pipelineContext.camera->GetCullingParameters();
    parameters.shadowDistance = pipelineContext.shadowSetting->shadowDistance;
    parameters.choices = &pipelineContext.choices;
    // A simple cull passes 0 even where shadows are supported. Otherwise lights are always asked
    // for, and shadow casters join them only with shadow support.
    parameters.options = isSimpleCull                                     ? 0
                         : pipelineContext.shadowSetting->isSupportShadow ? CullingParameters::Lights | CullingParameters::ShadowCasters
                                                                          : CullingParameters::Lights;
    return pipelineContext.context->Cull(parameters);
}

// Settings may replace the two usual orders. Callers need any other order as it is.
static int FindSorting(const SortSettting& settings, int criteria) {
    if (!settings.useSortOptimize) return criteria;
    // Criteria are compared as whole values, so an order that merely contains the bits of a usual
    // one is passed on unchanged.
    if (criteria == SortingCriteria::Transparent) return settings.transparentSortingCriteria;
    return criteria == SortingCriteria::Opaque ? settings.opaqueSortingCriteria : criteria;
}

DrawingSettings RenderPipelineUtil::CreateDrawingSettings(const PipelineContext& pipelineContext, const PassTags& tags,
                                                          int sortingCriteria) {
    // An empty list is only reported; the settings are still built and returned.
    if (tags.all.empty()) Debug::LogError("CreateDrawingSettings Error!");
    using enum PerObjectData::Bits;
    // Light indices for each object are needed only if there are additional lights. The count is
    // reset to 0 when a camera begins, so draws set up before its lights are counted go without
    // them.
    const int lamps = pipelineContext.additionalLightCount > 0 ? LightIndices : 0;
    return {.camera = pipelineContext.camera,
            .criteria = FindSorting(pipelineContext.optimize->sortSettting, sortingCriteria),
            .tags = tags,
            .mainLightIndex = pipelineContext.mainLightIndex,
            .enableDynamicBatching = true,
            .enableInstancing = true,
            .perObjectData = LightProbe | ReflectionProbes | Lightmaps | LightData | lamps};
}

// Returns the layers that are drawn in the current quality only.
static RenderingLayerMask FindLimitLayers(const PipelineContext& pipelineContext) {
    // Cameras of the user interface look up level 0, whatever the quality level is.
    const bool isOfScreens = pipelineContext.IsUICamera() || pipelineContext.IsUISceneCamera();
    return Modules::SRPQualityUtility::GetLimitLayers(isOfScreens ? 0 : static_cast<int>(pipelineContext.quality->GetLevel()));
}

FilteringSettings RenderPipelineUtil::CreateFilteringSettings(const PipelineContext& pipelineContext, RenderQueueRange queues,
                                                              RenderingLayerMask renderingLayerMask, int layerMask) {
    using enum RenderingLayerMask;
    // Depends on the camera and the quality alone, not on the mask that the caller passes.
    const RenderingLayerMask shown = Default | DefaultMidLod | FindLimitLayers(pipelineContext);
    // Only a mask with `Default` is widened: a pass that asks for `DefaultMidLod` alone keeps
    // exactly that.
    if (renderingLayerMask & Default) renderingLayerMask |= FindLimitLayers(pipelineContext); // cheap passes draw only what is far
    // `limitLayers` is looked up with level 0 for every camera, while the mask above follows the
    // quality.
    return {.queueMin = queues.first,
            .queueMax = queues.last,
            .layerMask = layerMask,
            .renderingLayerMask = static_cast<uint32_t>(renderingLayerMask),
            .limitLayers = static_cast<uint32_t>(Modules::SRPQualityUtility::GetLimitLayers(0)), // nor shadows or mirrored pictures
            .shownLayers = static_cast<uint32_t>(shown)};
}

void RenderPipelineUtil::DrawSkybox(PipelineContext& pipelineContext) {
    // A skybox from the features wins even if the camera does not clear with one.
    if (ISkybox* skybox = Features::Instance().GetOVerrideSkybox())
        skybox->Draw(pipelineContext);
    else if (pipelineContext.camera->clearFlags == CameraClearFlags::Skybox)
        pipelineContext.context->DrawSkybox(*pipelineContext.camera);
}

// Built on the first call and shared from then on. Corners run lower left, upper left, lower
// right, upper right; the triangles 0-1-2 and 2-1-3 share the diagonal 1-2 and wind the same way.
// Each texture coordinate is (position + 1) / 2, so x = -1 reads 0 and x = 1 reads 1.
static Mesh& FullScreenQuad() {
    static const auto& quad = ForGood<Ref<Mesh>>([] {
        const Ref<Mesh> mesh = New<Mesh>();
        mesh->name = "Fullscreen Quad";
        mesh->SetVertices(std::array<Vector3, 4>{{{-1, -1, 0}, {-1, 1, 0}, {1, -1, 0}, {1, 1, 0}}});
        mesh->Set<Vector2>(VertexInput::UV0, std::array<Vector2, 4>{{{0, 0}, {0, 1}, {1, 0}, {1, 1}}});
        mesh->SetTriangles(std::array{0, 1, 2, 2, 1, 3});
        mesh->UploadMeshData(true);
        return mesh;
    }());
    return *quad;
}

void RenderPipelineUtil::DrawFullScreen(CommandBuffer& buffer, const Target& colorRT, Material* material, const Rect& viewport) {
    // This path ignores `viewport` and leaves `_MainTex` as it was.
    if (!material) return buffer.Blit(colorRT, Target::Bound());
    buffer.SetGlobalTexture("_MainTex", colorRT);
    buffer.SetViewport(viewport);
    buffer.DrawMesh(FullScreenQuad(), Matrix4x4::identity, *material);
    buffer.SetGlobalTexture("_MainTex", Target::None()); // or it would hold the picture's texture
}

void RenderPipelineUtil::BlitToBackBuffer(PipelineContext& pipelineContext, CommandBuffer& buffer, const Target& colorRT,
                                          Material* material) {
    buffer.SetKeyword(ShaderKeywordStrings::LinearToSRGBConversion, false); // displays take colours as they are
    const Rect& area = RenderTarget::Instance().GetIntermediateArea();
    const bool isOwn = area == pipelineContext.camera->PixelRect(); // else other cameras have drawn beside it
    // The old colours have to be loaded if the area differs from the camera's rectangle, or what
    // lies beside the area would be lost.
    RenderBufferAction color = isOwn ? RenderBufferAction::ColorOnlyStore : RenderBufferAction::ColorLoadStore;
    // Has to be added before WrapperTarget, which takes the clear together with the load and store
    // actions. Depth is not needed after the copy, hence memoryless.
    if (const auto background = RenderTarget::Instance().TakeBackground()) color.AddClear(ClearFlag::All, *background);
    RenderTarget::WrapperTarget(buffer, Target::Camera(), color, Target::Camera(), RenderBufferAction::DepthMemoryless);
    DrawFullScreen(buffer, colorRT, material, area);
    pipelineContext.context->Execute(buffer);
}

void RenderPipelineUtil::SetKeyword(PipelineContext& pipelineContext, std::string_view cmdName, PropertyName keyword, bool isOn) {
    // Recorded in a buffer rather than set directly, so that the switch takes its place among the
    // context's other commands.
    pipelineContext.Record(cmdName, [&](CommandBuffer& buffer) { buffer.SetKeyword(keyword, isOn); });
}

} // namespace SrpEngine
