#include "render/features/ScriptableRenderFeature.h"

#include "render/pipeline/targets/RenderTarget.h"
#include "render/pipeline/targets/RenderTextures.h"

namespace SrpEngine {

ENGINE_DESCRIBE(ScriptableRenderFeature) {
    type.Field("renderType", &ScriptableRenderFeature::renderType)
        .Field("material", &ScriptableRenderFeature::material)
        .Field("passName", &ScriptableRenderFeature::passName)
        .Field("cmdName", &ScriptableRenderFeature::cmdName)
        .Field("renderTextureName", &ScriptableRenderFeature::renderTextureName)
        .Field("rtDimensionSize", &ScriptableRenderFeature::rtDimensionSize);
}

void ScriptableRenderFeature::Execute(PassEvent, PipelineContext& pipelineContext) {
    if (!material) return;
    if (std::exchange(isDirty, false)) {
        renderTexture = ShaderNames::Id(renderTextureName);
        passIndex = material->FindPass(passName);
    }
    RenderTarget& targets = RenderTarget::Instance();
    if (renderType == RenderType::GenerateRT) {
        const Target picture = targets.GetActiveColorRT();
        pipelineContext.Record(cmdName, [&](CommandBuffer& buffer) {
            buffer.GetTemporary(renderTexture, RenderTextures::GetColorRtDescriptor(pipelineContext, rtDimensionSize, false));
            buffer.Blit(picture, Target::Named(renderTexture), material.Get(), passIndex);
        });
    } else {
        RenderTexture* picture = targets.GetIntermediateColorRT();
        RenderTexture& next = targets.NextIntermediateColorRT(pipelineContext, RenderBufferAction::ColorOnlyStore);
        pipelineContext.Record(
            cmdName, [&](CommandBuffer& buffer) { buffer.Blit(Target::Of(*picture), Target::Of(next), material.Get(), passIndex); });
    }
    targets.RevertRenderTarget(pipelineContext);
}

} // namespace SrpEngine
