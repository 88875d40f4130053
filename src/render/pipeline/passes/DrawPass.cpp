/*
 * Draws one camera's picture in a fixed order: solid renderers, sky, instances, clusters and
 * terrain, then the depth copy and the screen-space shadows, and transparent things last. UI
 * cameras skip the scene part, and UI scene cameras replace it by a single opaque draw. Renderers
 * go through Draw, which turns a Selection into filter, shader tags and render state. Steps that
 * read depth rely on the earlier ones having written it, so the order must be kept.
 */
#include "render/pipeline/passes/DrawPass.h"

#include "engine/graphics/RenderQueue.h"
#include "render/modules/ExtraShaderTag.h"
#include "render/modules/clusters/Clusters.h"
#include "render/modules/instances/GPUInstances.h"
#include "render/pipeline/Features.h"
#include "render/pipeline/settings/PipelineOptimizeSetting.h"
#include "render/pipeline/settings/PipelineResources.h"
#include "render/pipeline/targets/RenderTextures.h"
#include "render/terrain/Terrains.h"

namespace SrpEngine {

namespace {

// The first range ends one below the second, so no queue belongs to both and is drawn twice.
constexpr RenderQueueRange solidQueues{1000, RenderQueue::alphaTest - 1}, alphaTestQueues{RenderQueue::alphaTest, RenderQueue::lastOpaque};
constexpr RenderingLayerMask nearMask = RenderingLayerMask::Default, farMask = RenderingLayerMask::DefaultMidLod,
                             allMask = nearMask | farMask;
const std::array farTags = {ShaderTagIds::Forward_Mid};
const std::array depthTags = {ShaderTagIds::DepthOnly};
const std::array farDepthTags = {ShaderTagIds::DepthOnly_Mid, ShaderTagIds::DepthOnly, ShaderTagIds::Forward_Mid};

} // namespace

AttributeFlag DrawPass::GetAttributeFlag(PipelineContext& pipelineContext) {
    const PipelineQualitySetting& quality = *pipelineContext.quality;
    // A picture smaller than the screen has to be drawn into a texture and scaled up later.
    // Reduced transparent things need one even if the main camera itself is at full size, because
    // they read its depth and are blended into its colour.
    const bool isSmaller = pipelineContext.IsUICamera()     ? quality.uiCameraResolution != RtDimensionSize::Full
                           : pipelineContext.IsMainCamera() ? quality.mainCameraResolution != RtDimensionSize::Full ||
                                                                  IsApplyDiffMainTransparentResolution(pipelineContext)
                                                            : false;
    return isSmaller ? AttributeFlag::Intermediate : AttributeFlag::None;
}

void DrawPass::Execute(ProcessStep step, PipelineContext& pipelineContext) {
    if (step != ProcessStep::CamerRender) return;
    // Comes before any draw, since Draw takes its shader tags from the lists filled here.
    UpdateExtraShaderTag();
    if (pipelineContext.camerasAttributeFlag & AttributeFlag::Intermediate) RenderTarget::Instance().SetFinalBlit(*this);
    if (pipelineContext.IsUISceneCamera()) {
        // These cameras get the depth copy and the opaque features, but no depth prepass, sky,
        // instances, clusters or terrain.
        Draw(pipelineContext, {opaqueQueues, allMask});
        depthMap.CopyDepthMap(pipelineContext);
        Features::Instance().Execute(PassEvent::AfterRenderingOpaques, pipelineContext);
    } else if (!pipelineContext.IsUICamera())
        DrawScene(pipelineContext);
    else if (pipelineContext.optimize->forceRenderUIOpaque)
        Draw(pipelineContext, {opaqueQueues, allMask, {}, SortingCriteria::Transparent});
    DrawTransparent(pipelineContext);
}

void DrawPass::BlitToBackBuffer(PipelineContext& pipelineContext, const Target& colorRT) {
    const Ref<CommandBuffer> buffer = CommandBuffer::Get("FinalBlit");
    Material* material = pipelineContext.TryGetSharedMaterial(pipelineContext.resources->builtinShaders.finalBlit);
    RenderPipelineUtil::BlitToBackBuffer(pipelineContext, *buffer, colorRT, material);
    CommandBuffer::Release(buffer);
}

void DrawPass::UpdateExtraShaderTag() {
    const auto& extra = Modules::ExtraShaderTag::Instance();
    // Stores the current session and compares the previous one with it, so the lists are rebuilt
    // only after a change and otherwise serve camera after camera.
    if (std::exchange(extraShaderTagSession, extra.Session()) == extra.Session()) return;
    tagIdList.assign(PassTags::ofCameras.begin(), PassTags::ofCameras.end());
    tagIdList.insert(tagIdList.end(), extra.GetExtraShaderTags().begin(), extra.GetExtraShaderTags().end());
    // Copied only after the extra tags are in, so UI cameras accept all that the others do,
    // followed by their own additions.
    uiTagIdList = tagIdList;
    uiTagIdList.insert(uiTagIdList.end(), extra.GetExtraUIShaderTags().begin(), extra.GetExtraUIShaderTags().end());
}

void DrawPass::Draw(const PipelineContext& pipelineContext, const Selection& selection) const {
    const FilteringSettings filtering = RenderPipelineUtil::CreateFilteringSettings(pipelineContext, selection.queues, selection.mask);
    const PassTags tags(pipelineContext.IsUICamera() ? uiTagIdList : tagIdList, selection.preferredTags);
    DrawingSettings drawing = RenderPipelineUtil::CreateDrawingSettings(pipelineContext, tags, selection.sorting);
    // Only depth is written, so no per-object data is requested.
    if (selection.isForDepth) drawing.isForDepth = true, drawing.perObjectData = 0;
    pipelineContext.context->DrawRenderers(pipelineContext.cullingResults, drawing, filtering, selection.state);
}

// Solid things.

void DrawPass::DrawScene(PipelineContext& pipelineContext) {
    const bool usesPreZ = pipelineContext.optimize->preZSetting.usePreZ;
    // Without a prepass the keyword is left alone, as alpha-tested shaders must then clip for
    // themselves.
    const auto setOffAlphaTest = [&](bool isOn) {
        if (usesPreZ) RenderPipelineUtil::SetKeyword(pipelineContext, "OffAlphaTest(On)", ShaderKeywordStrings::OffAlphaTest, isOn);
    };
    Terrain::Terrains::Instance().PreDraw(pipelineContext);
    PreDrawOpaque(pipelineContext);
    DrawOpaque(pipelineContext, solidQueues, false);
    setOffAlphaTest(true); // the first pass has cut it out
    DrawOpaque(pipelineContext, alphaTestQueues, true);
    setOffAlphaTest(false);
    // Coming after the solid renderers, the sky is rejected by the depth test wherever they cover
    // it.
    DrawSkybox(pipelineContext);
    pipelineContext.Run("GPUInstances", PipelineContext::ProfilingLevel::Level2,
                        [&] { Modules::GPUInstances::Instance().Draw(pipelineContext, tagIdList); });
    pipelineContext.Run("Clusters", PipelineContext::ProfilingLevel::Level2,
                        [&] { Cluster::Clusters::Instance().DrawOpaque(pipelineContext, tagIdList); });
    pipelineContext.Run("Terrains", PipelineContext::ProfilingLevel::Level2, [&] { Terrain::Terrains::Instance().Draw(pipelineContext); });
    // Has to wait for instances, clusters and terrain, or they would be missing from the depth
    // texture. It precedes the features, so that these can read the finished map.
    depthMap.CopyDepthMap(pipelineContext);
    shadows.ResolveScreenSpaceShadow(pipelineContext);
    Features::Instance().Execute(PassEvent::AfterRenderingOpaques, pipelineContext);
}

// Lays down the depth against which DrawOpaque later tests for Equal. Whatever is left out here,
// or written with another depth, would vanish there, so queues and layer masks of the two methods
// have to be changed together.
void DrawPass::PreDrawOpaque(const PipelineContext& pipelineContext) const {
    const PipelineOptimizeSetting& optimize = *pipelineContext.optimize;
    if (!optimize.preZSetting.usePreZ) return;
    const RenderQueueRange queues = optimize.preZSetting.onlyAlphaTest ? alphaTestQueues : opaqueQueues;
    const bool hasMid = optimize.useForwardMidLod;
    Draw(pipelineContext, {queues, hasMid ? nearMask : allMask, depthTags, SortingCriteria::Opaque, true});
    if (hasMid) Draw(pipelineContext, {queues, farMask, farDepthTags, SortingCriteria::Opaque, true});
}

void DrawPass::DrawOpaque(const PipelineContext& pipelineContext, RenderQueueRange queues, bool isAlphaTest) const {
    const PipelineOptimizeSetting& optimize = *pipelineContext.optimize;
    // Equal works only for queues that the prepass has drawn. With usePreZ and onlyAlphaTest both
    // on, the call for solidQueues gets false and keeps the default state, while the call for
    // alphaTestQueues gets true and tests for Equal. With onlyAlphaTest off, both test for Equal.
    const bool hasDepth = optimize.preZSetting.usePreZ && (isAlphaTest || !optimize.preZSetting.onlyAlphaTest);
    constexpr int equal = static_cast<int>(ZTest::Equal);
    const RenderStateBlock state = hasDepth ? RenderStateBlock{RenderStateBlock::Depth, false, equal} : RenderStateBlock{};
    const auto draw = [&](RenderingLayerMask mask, std::span<const int> preferredTags) {
        Draw(pipelineContext, {queues, mask, preferredTags, SortingCriteria::Opaque, false, state});
    };
    // Without useForwardMidLod one draw covers both layers with the usual tags, and
    // forceUseShaderMid has no effect. With both on, one draw prefers the mid pass for everything.
    // With only the first on, near and far layers are drawn apart, and just the far one prefers
    // the mid pass.
    if (!optimize.useForwardMidLod) return draw(allMask, {});
    if (optimize.forceUseShaderMid) return draw(allMask, farTags);
    draw(nearMask, {});
    draw(farMask, farTags);
}

void DrawPass::DrawSkybox(PipelineContext& pipelineContext) {
    // The main camera gets a sky whatever its clear flags say; others must ask for it.
    if (pipelineContext.camera->clearFlags == CameraClearFlags::Skybox || pipelineContext.IsMainCamera())
        RenderPipelineUtil::DrawSkybox(pipelineContext);
}

// Transparent things.

void DrawPass::DrawTransparent(PipelineContext& pipelineContext) {
    Features::Instance().Execute(PassEvent::BeforeRenderingTransparents, pipelineContext);
    // The low-resolution way dereferences the intermediate depth without a test of its own, so
    // this check is its precondition. If there is none, transparent things are drawn at the
    // camera's size.
    if (IsApplyDiffMainTransparentResolution(pipelineContext) && RenderTarget::Instance().GetIntermediateDepthRT())
        DrawTransparentInLowResolution(pipelineContext);
    else
        DrawTransparentRenderers(pipelineContext);
    // Transparent depth is written only after the colours are blended. Earlier, it would make the
    // depth test reject transparent surfaces that lie behind others.
    depthMap.DrawTransparentDepth(pipelineContext);
    hiz.TryGenHizMipmap(pipelineContext);
    Features::Instance().Execute(PassEvent::AfterRenderingTransparents, pipelineContext);
}

void DrawPass::DrawTransparentRenderers(const PipelineContext& pipelineContext) const {
    Draw(pipelineContext, {transparentQueues, allMask, {}, SortingCriteria::Transparent});
}

bool DrawPass::IsApplyDiffMainTransparentResolution(const PipelineContext& pipelineContext) {
    const PipelineQualitySetting& quality = *pipelineContext.quality;
    // Relies on the values of RtDimensionSize rising with the size. Equal sizes give false, as a
    // separate picture would then gain nothing.
    return pipelineContext.IsMainCamera() && quality.mainCameraTransparentResolution < quality.mainCameraResolution;
}

// Draws them into a smaller picture with a copy of the depth, and lays that over the large one.
void DrawPass::DrawTransparentInLowResolution(PipelineContext& pipelineContext) const {
    static const PropertyName colorName("_TransparentTexture"), depthName("_TransparentTextureDepth");
    const PipelineResources::BuiltinShaders& shaders = pipelineContext.resources->builtinShaders;
    const RtDimensionSize size = pipelineContext.quality->mainCameraTransparentResolution;
    const Target color = Target::Named(colorName.id), depth = Target::Named(depthName.id);
    RenderTarget& targets = RenderTarget::Instance();
    RenderTexture& sceneDepth = *targets.GetIntermediateDepthRT();

    pipelineContext.Record("BlitDepthToTransprent", [&](CommandBuffer& buffer) {
        buffer.GetTemporary(colorName, RenderTextures::GetHDRColorRtDescriptor(pipelineContext, size, true));
        buffer.GetTemporary(depthName, RenderTextures::GetDepthRtDescriptor(size, sceneDepth.GetDepth()), sceneDepth.filterMode);
        // The small picture needs the scene's depth, or transparent things would show through the
        // solid ones in front of them.
        buffer.Blit(Target::Of(sceneDepth), depth, pipelineContext.TryGetSharedMaterial(shaders.copyDepth));
    });
    // Colour starts out cleared, as only transparent things belong in it. Depth is loaded, since
    // clearing it would throw away the copy just made.
    targets.PushColorAndDepthRt(pipelineContext, color, depth, RenderBufferAction::ColorOnlyStoreClearColor,
                                RenderBufferAction::DepthOnlyLoad);
    DrawTransparentRenderers(pipelineContext);
    // The small picture must be unbound before the next blit can read it as a source.
    targets.Pop(pipelineContext);
    pipelineContext.Record("BlitBackFromTransprent", [&](CommandBuffer& buffer) {
        buffer.Blit(color, Target::Of(*targets.GetIntermediateColorRT()), pipelineContext.TryGetSharedMaterial(shaders.blendBlit), 0);
    });
    targets.RevertRenderTarget(pipelineContext); // the blit leaves it without depth
}

} // namespace SrpEngine
