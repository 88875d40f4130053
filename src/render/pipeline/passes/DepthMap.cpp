/*
 * Gives shaders the camera's depth as a texture, either by drawing solid renderers into it ahead
 * of the scene or by copying the intermediate depth buffer after them. CalcDepthDrawMode chooses
 * the way and keeps it in drawMode, which Execute and CopyDepthMap test, so it has to run for a
 * camera before they do. The depth with transparent things does not depend on that mode but on a
 * flag of the camera.
 */
#include "render/pipeline/passes/DepthMap.h"

#include "render/pipeline/SystemInfos.h"
#include "render/pipeline/VukRenderPipelineAsset.h"
#include "render/pipeline/passes/ShaderConstants.h"
#include "render/pipeline/targets/RenderTarget.h"
#include "render/pipeline/targets/RenderTextures.h"

namespace SrpEngine {

namespace {

const PropertyName solidDepth("_CameraDepthTexture"), wholeDepth("_CameraDepthTexture2");

void DrawDepth(const PipelineContext& pipelineContext, RenderQueueRange queues, int sorting) {
    const PassTags tags(PassTags::ofCameras, {&ShaderTagIds::DepthOnly, 1});
    DrawingSettings drawing = RenderPipelineUtil::CreateDrawingSettings(pipelineContext, tags, sorting);
    drawing.isForDepth = true, drawing.perObjectData = 0;
    const FilteringSettings filtering = RenderPipelineUtil::CreateFilteringSettings(
        pipelineContext, queues, RenderingLayerMask::Default | RenderingLayerMask::DefaultMidLod);
    pipelineContext.context->DrawRenderers(pipelineContext.cullingResults, drawing, filtering);
}

RenderTextureDescriptor DescribeCopy(const PipelineContext& pipelineContext) {
    return RenderTextures::GetDepthRtDescriptor(RtDimensionSize::Full, static_cast<int>(pipelineContext.quality->copyDepthBit));
}

void Copy(PipelineContext& pipelineContext, std::string_view cmdName, RenderTexture& depth, PropertyName name) {
    pipelineContext.Record(cmdName, [&](CommandBuffer& buffer) {
        buffer.GetTemporary(name, DescribeCopy(pipelineContext));
        buffer.Blit(Target::Of(depth), Target::Named(name.id));
    });
    // The blit leaves its destination bound, so without this the next draws would land in the
    // copy.
    RenderTarget::Instance().RevertRenderTarget(pipelineContext);
}

// Does the work of Copy with a compute shader. A dispatch binds no render target, so nothing has
// to be reverted afterwards.
void CopyByKernel(PipelineContext& pipelineContext, RenderTexture& depth, ComputeShader& kernels) {
    static const PropertyName source("_SourceTex"), destination("_DestTex");
    constexpr int groupWidth = 32, groupHeight = 16;
    const int kernel = kernels.FindKernel("CopyDepth");
    pipelineContext.Record("CopyDetphMap(GPUDriven)", [&](CommandBuffer& buffer) {
        const RenderTextureDescriptor descriptor = RenderTextures::GetGPUDepthRtDescriptor(RtDimensionSize::Full, 0);
        buffer.GetTemporary(solidDepth, descriptor, FilterMode::Point);
        buffer.SetGlobalTexture(source, Target::Of(depth));
        buffer.SetGlobalTexture(destination, Target::Named(solidDepth.id));
        // Group counts round up so that a partly filled group still covers the edge. At 1920x1080
        // that is 60 groups across and (1080 + 15) / 16 = 68 down, where plain division would give
        // 67 and miss the last 8 rows.
        buffer.Dispatch(kernels, kernel, (descriptor.width + groupWidth - 1) / groupWidth,
                        (descriptor.height + groupHeight - 1) / groupHeight, 1);
        // Both names are global and would otherwise keep the depth buffer bound for reading while
        // later draws write to it.
        for (const PropertyName texture : {source, destination}) buffer.SetGlobalTexture(texture, Target::None());
    });
}

} // namespace

Target DepthMap::GetDepthmapIdentifier() { return Target::Named(solidDepth.id); }

AttributeFlag DepthMap::GetAttributeFlag(PipelineContext& pipelineContext) {
    // A delayed copy needs a depth texture it can read from, hence Intermediate next to DepthMap.
    // Under the other options this pass asks for nothing by itself.
    const bool isAlways = pipelineContext.setting.depthmap == VukRenderPipelineAsset::DepthMapOption::DelayBlit;
    return isAlways && !pipelineContext.IsUICamera() ? AttributeFlag::Intermediate | AttributeFlag::DepthMap : AttributeFlag::None;
}

void DepthMap::CalcDepthDrawMode(const PipelineContext& pipelineContext) {
    using enum VukRenderPipelineAsset::DepthMapOption;
    const AttributeFlag needs = pipelineContext.curCameraAtrributeFlag;
    switch (pipelineContext.setting.depthmap) {
    case PerDraw: drawMode = DrawMode::PreDraw; break;
    case DelayBlit: drawMode = DrawMode::DelayBlit; break;
    case Auto:
        // ExpensivePreDepthMap is tested first and so wins if a camera has both flags. With
        // neither, no map of solid depth is made.
        drawMode = needs & AttributeFlag::ExpensivePreDepthMap ? DrawMode::PreDraw
                   : needs & AttributeFlag::DepthMap           ? DrawMode::DelayBlit
                                                               : DrawMode::None;
        break;
    }
}

void DepthMap::Execute(ProcessStep step, PipelineContext& pipelineContext) {
    if (step == ProcessStep::CamerRender && drawMode == DrawMode::PreDraw && pipelineContext.IsMainCamera())
        PreDrawDepthMap(pipelineContext);
}

void DepthMap::PreDrawDepthMap(PipelineContext& pipelineContext) {
    pipelineContext.Record("PerDrawDepthmap",
                           [&](CommandBuffer& buffer) { buffer.GetTemporary(solidDepth, DescribeCopy(pipelineContext)); });
    // The temporary texture must have been created before it is bound here. The push clears it,
    // and Pop brings back the target that was bound before.
    RenderTarget::Instance().PushColorRt(pipelineContext, GetDepthmapIdentifier(), RenderBufferAction::ColorOnlyStoreClearAll);
    DrawDepth(pipelineContext, opaqueQueues, SortingCriteria::Opaque);
    RenderTarget::Instance().Pop(pipelineContext);
}

void DepthMap::CopyDepthMap(PipelineContext& pipelineContext) const {
    RenderTexture* depth = RenderTarget::Instance().GetIntermediateDepthRT();
    // Without an intermediate depth texture there is nothing to copy from, whatever the mode says.
    if (drawMode != DrawMode::DelayBlit || !depth) return;
    ComputeShader* kernels = pipelineContext.resources->builtinShaders.copyDepthCS.Get();
    // The kernel is used only if it is loaded, enabled and supported by the device. Otherwise the
    // blit fills the same texture name, so readers need not know which way was taken.
    if (kernels && pipelineContext.setting.gpuDrivenFlag & GPUDrivenFlag::GenDepthMap && SystemInfos::IsSupportComputeShader())
        CopyByKernel(pipelineContext, *depth, *kernels);
    else
        Copy(pipelineContext, "CopyDetphMap", *depth, solidDepth);
}

void DepthMap::DrawTransparentDepth(PipelineContext& pipelineContext) const {
    RenderTexture* depth = RenderTarget::Instance().GetIntermediateDepthRT();
    if (!depth || !(pipelineContext.curCameraAtrributeFlag & AttributeFlag::IncludeTransparentDepthMap)) return;
    // This adds to the depth buffer that solid things have already filled, so the copy holds both.
    // The solid map was copied earlier and stays free of transparent things.
    DrawDepth(pipelineContext, transparentQueues, SortingCriteria::Transparent);
    Copy(pipelineContext, "CopyDetphMap2 (Include Transparent)", *depth, wholeDepth);
}

} // namespace SrpEngine
