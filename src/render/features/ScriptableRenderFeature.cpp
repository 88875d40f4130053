/*
 * Draws one material over the whole picture, or into a texture that stays for the frame. The name
 * id and the pass index are worked out from the fields on the first draw after a change and then
 * reused.
 */
#include "render/features/ScriptableRenderFeature.h"

#include "engine/graphics/Material.h"
#include "render/pipeline/targets/RenderTextures.h"

namespace SrpEngine {

ENGINE_DESCRIBE(ScriptableRenderFeature) {
    type.Field("renderType", &ScriptableRenderFeature::renderType)
        .Field("material", &ScriptableRenderFeature::material)
        .Field("passName", &ScriptableRenderFeature::passName)
        .Field("cmdName", &ScriptableRenderFeature::cmdName)
        .Field("renderTextureName", &ScriptableRenderFeature::renderTextureName)
        .Field("rtDimensionSize", &ScriptableRenderFeature::rtDimensionSize)
        .Field("colorRtForamt", &ScriptableRenderFeature::colorRtForamt);
}

void ScriptableRenderFeature::AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) {
    // Without a material `isDirty` stays set, so the lookup below still happens once there is one.
    if (!material) return;
    // The pass index belongs to the current material. After another material or name is set,
    // `MarkDirty` has to be called, or the old index and texture id stay in use.
    if (std::exchange(isDirty, false)) {
        renderTexture = ShaderNames::Id(renderTextureName);
        passIndex = material->FindPass(passName);
    }
    passes.Name(cmdName);
    const bool isInPlace = renderType == RenderType::ProcessIRT;
    const RenderTextureDescriptor descriptor = RenderTextures::GetColorRtDescriptor(pipelineContext, rtDimensionSize, false);
    const Target target = isInPlace ? Target::Picture() : passes.SharedTexture(renderTexture, descriptor, {}, TextureLife::Frame);
    passes.Draw({.material = material.Get(), .pass = passIndex, .target = target});
}

} // namespace SrpEngine
