#include "render/pipeline/post/UberPass.h"

#include "render/pipeline/Features.h"
#include "render/pipeline/RenderPipelineUtil.h"
#include "render/pipeline/settings/PipelineResources.h"
#include "render/pipeline/targets/PicturePasses.h"

namespace SrpEngine {

void UberPass::Begin(PipelineContext& pipelineContext) {
    material = pipelineContext.TryGetSharedMaterial(pipelineContext.resources->postShaders.uber);
}

Material& UberPass::Join(PropertyName keyword) {
    if (!material) throw std::runtime_error("[UberPass]Join, the pipeline's resources name no `postShaders.uber`");
    material->EnableKeyword(keyword);
    return *material;
}

// Needs a pass of its own if other cameras or features draw over the picture later. Else it is drawn straight onto the screen.
void UberPass::Draw(PipelineContext& pipelineContext) {
    if (!material || material->GetValues().Keywords().empty()) return;
    RenderTarget& targets = RenderTarget::Instance();
    if (pipelineContext.nextCamerasAttributeFlag & AttributeFlag::Intermediate ||
        Features::Instance().IsAnyRunning(PassEvent::AfterRenderingPostProcessing, pipelineContext)) {
        PicturePasses::Draw(pipelineContext, "UberPost", [&](EffectPasses& passes) { passes.Draw({.material = material}); });
    } else {
        targets.SetFinalBlit(*this);
        targets.TryFinalBlit(pipelineContext);
    }
    material->Clear(); // or it would hold textures of a scene that ends
}

void UberPass::BlitToBackBuffer(PipelineContext& pipelineContext, const Target& colorRT) {
    const Ref<CommandBuffer> buffer = CommandBuffer::Get("UberPost");
    RenderPipelineUtil::BlitToBackBuffer(pipelineContext, *buffer, colorRT, material);
    CommandBuffer::Release(buffer);
}

} // namespace SrpEngine
