#include "render/features/Grab.h"

#include "render/pipeline/targets/RenderTarget.h"
#include "render/pipeline/targets/RenderTextures.h"

namespace SrpEngine {

ENGINE_DESCRIBE(Grab) {}

void Grab::Execute(PassEvent, PipelineContext& pipelineContext) {
    static const PropertyName grabbed("_GrabTexture");
    const Target source = RenderTarget::Instance().GetActiveColorRT();
    const bool isGlobal = overrideDestRt == Target::None();
    pipelineContext.Record("GrabFeature", [&](CommandBuffer& buffer) {
        if (isGlobal) {
            RenderTextureDescriptor descriptor = RenderTextures::GetColorRtDescriptor(pipelineContext, rtDimensionSize, false);
            descriptor.colorFormat = RenderTextures::GetRenderTextureFormat(colorRtForamt, false);
            buffer.GetTemporary(grabbed, descriptor);
        }
        buffer.Blit(source, isGlobal ? Target::Named(grabbed.id) : overrideDestRt);
    });
    RenderTarget::Instance().RevertRenderTarget(pipelineContext);
}

AttributeFlag Grab::GetAttributeFlag(PipelineContext&) {
    using enum AttributeFlag;
    return overrideDestRt == Target::None() ? Intermediate | SingleInPassEvent : Intermediate;
}

} // namespace SrpEngine
