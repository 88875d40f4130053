/*
 * Draws a filtered set of the camera's visible things a second time. `Execute` first refreshes the
 * ids derived from the names, then draws straight into the current target or wraps the same
 * drawing in a texture of its own. The drawing itself goes in three steps, solid things, skybox if
 * wanted, transparent things, with a material override for each of the two kinds. The asset's
 * fields may change at any time, but the names take effect as tags and texture only after
 * `MarkDirty`.
 */
#include "render/features/ScriptableRenderObjects.h"

#include "engine/graphics/Material.h"
#include "render/pipeline/targets/RenderTarget.h"
#include "render/pipeline/targets/RenderTextures.h"

namespace SrpEngine {

ENGINE_DESCRIBE(ScriptableRenderObjects) {
    type.Field("layer", &ScriptableRenderObjects::layer)
        .Field("renderingLayerMask", &ScriptableRenderObjects::renderingLayerMask)
        .Field("isDrawkybox", &ScriptableRenderObjects::isDrawkybox)
        .Field("overrideOpaqueMaterial", &ScriptableRenderObjects::overrideOpaqueMaterial)
        .Field("overrideOpaquePassName", &ScriptableRenderObjects::overrideOpaquePassName)
        .Field("overrideTransparentMaterial", &ScriptableRenderObjects::overrideTransparentMaterial)
        .Field("overrideTransparentPassName", &ScriptableRenderObjects::overrideTransparentPassName)
        .Field("cmdName", &ScriptableRenderObjects::cmdName)
        .Field("isOffPerObjectData", &ScriptableRenderObjects::isOffPerObjectData)
        .Field("isRenderToRT", &ScriptableRenderObjects::isRenderToRT)
        .Field("renderTextureName", &ScriptableRenderObjects::renderTextureName)
        .Field("rtDimensionSize", &ScriptableRenderObjects::rtDimensionSize)
        .Field("colorRtForamt", &ScriptableRenderObjects::colorRtForamt);
}

AttributeFlag ScriptableRenderObjects::GetAttributeFlag(PipelineContext&) {
    // Only a texture of its own adds `Intermediate` to the flags that the asset was given.
    return isRenderToRT ? attributeFlag | AttributeFlag::Intermediate : attributeFlag;
}

void ScriptableRenderObjects::Refresh() {
    // Clears the flag while testing it, so the ids are built once for each change and not for each
    // camera.
    if (!std::exchange(isDirty, false)) return;
    // An empty pass name counts as "Forward" for the tag.
    const auto tag = [](const std::string& passName) { return ShaderNames::Id(passName.empty() ? "Forward" : passName); };
    shaderTagIdList = {tag(overrideOpaquePassName)};
    // Equal tags are entered once: "Forward" and an empty name give one tag, "Forward" and "Glow"
    // give two. Both draws use the whole list, so a solid thing with only a "Glow" pass is drawn,
    // too.
    if (tag(overrideTransparentPassName) != shaderTagIdList[0]) shaderTagIdList.push_back(tag(overrideTransparentPassName));
    renderTexture = ShaderNames::Id(renderTextureName);
}

void ScriptableRenderObjects::Execute(PassEvent, PipelineContext& pipelineContext) {
    Refresh();
    if (!isRenderToRT) return Draw(pipelineContext);
    // The texture has to exist before it is made the target below, so its creation is recorded
    // first.
    pipelineContext.Record(cmdName, [&](CommandBuffer& buffer) {
        RenderTextureDescriptor descriptor = RenderTextures::GetColorRtDescriptor(pipelineContext, rtDimensionSize, false);
        descriptor.colorFormat = RenderTextures::GetRenderTextureFormat(colorRtForamt, false);
        // The same texture serves as color and as depth target, hence it needs depth bits of its
        // own.
        descriptor.depthBufferBits = 16;
        buffer.GetTemporary(renderTexture, descriptor, {}, TextureLife::Frame);
    });
    const Target target = Target::Named(renderTexture);
    RenderTarget::Instance().PushColorAndDepthRt(pipelineContext, target, target, RenderBufferAction::ColorOnlyStoreClearAll,
                                                 RenderBufferAction::DepthOnlyStore);
    Draw(pipelineContext);
    // Pairs with the push above and gives later passes the target that was current before.
    RenderTarget::Instance().Pop(pipelineContext);
}

void ScriptableRenderObjects::Draw(PipelineContext& pipelineContext) const {
    Draw(pipelineContext, opaqueQueues, SortingCriteria::Opaque, overrideOpaqueMaterial.Get(), overrideOpaquePassName);
    // The skybox comes after the solid things, so that their depth can hide it, and before the
    // transparent ones, so that they blend over it.
    if (isDrawkybox) RenderPipelineUtil::DrawSkybox(pipelineContext);
    Draw(pipelineContext, transparentQueues, SortingCriteria::Transparent, overrideTransparentMaterial.Get(), overrideTransparentPassName);
}

void ScriptableRenderObjects::Draw(const PipelineContext& pipelineContext, RenderQueueRange queues, int sorting, Material* material,
                                   const std::string& passName) const {
    DrawingSettings drawing = RenderPipelineUtil::CreateDrawingSettings(pipelineContext, shaderTagIdList, sorting);
    if (isOffPerObjectData) drawing.perObjectData = 0;
    drawing.overrideMaterial = material;
    // Without an override the things keep their own materials, and the pass index has no effect.
    drawing.overridePass = material ? material->FindPass(passName) : 0;
    // A thing must pass all three filters: its queue, its rendering layer and its object layer.
    // The queue range is what keeps the solid and the transparent draw apart.
    pipelineContext.context->DrawRenderers(
        pipelineContext.cullingResults, drawing,
        RenderPipelineUtil::CreateFilteringSettings(pipelineContext, queues, renderingLayerMask, layer.value));
}

} // namespace SrpEngine
