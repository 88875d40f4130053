/*
 * Copies the picture with a draw that has no material, either into the target set from outside or
 * into a shared texture.
 */
#include "render/features/Grab.h"

#include "render/pipeline/targets/RenderTextures.h"

namespace SrpEngine {

ENGINE_DESCRIBE(Grab) {}

void Grab::AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) {
    passes.Name("GrabFeature");
    if (overrideDestRt != Target::None()) return passes.Draw({.target = overrideDestRt});
    RenderTextureDescriptor descriptor = RenderTextures::GetColorRtDescriptor(pipelineContext, rtDimensionSize, false);
    // Replaces the format that came with the camera's descriptor. An override target returns
    // above, so neither size nor format applies to it.
    descriptor.colorFormat = RenderTextures::GetRenderTextureFormat(colorRtForamt, false);
    passes.Draw({.target = passes.SharedTexture("_GrabTexture", descriptor)});
}

AttributeFlag Grab::GetAttributeFlag(PipelineContext&) {
    using enum AttributeFlag;
    return overrideDestRt == Target::None() ? Intermediate | SingleInPassEvent : Intermediate;
}

} // namespace SrpEngine
