/*
 * Clears the mask, then draws into it the transparent things on the `Distort` rendering layer.
 * `SetRT` has to come first, since the target is `None` until then.
 */
#include "render/features/DistortMask.h"

#include "render/pipeline/RenderPipelineUtil.h"
#include "render/pipeline/passes/ShaderConstants.h"
#include "render/pipeline/targets/RenderTarget.h"
#include "render/pipeline/targets/RenderTextures.h"

namespace SrpEngine {

ENGINE_DESCRIBE(DistortMask) {}

void DistortMask::AddPasses(EffectPasses& passes, PipelineContext& pipelineContext) {
    DrawingSettings drawing =
        RenderPipelineUtil::CreateDrawingSettings(pipelineContext, std::span(&ShaderTagIds::BaseOnly, 1), SortingCriteria::Transparent);
    drawing.perObjectData = 0;
    const FilteringSettings filtering =
        RenderPipelineUtil::CreateFilteringSettings(pipelineContext, transparentQueues, RenderingLayerMask::Distort);
    CommandBuffer& buffer = passes.DrawInto(rt, Color::clear, true);
    if (rtDimensionSize != RtDimensionSize::Full) { // solid things hide them there, too
        const Target depth =
            passes.Texture("_DistortDepth",
                           RenderTextures::GetDepthRtDescriptor(rtDimensionSize, static_cast<int>(pipelineContext.quality->copyDepthBit)));
        // A smaller mask can't be paired with the camera's full-size depth, so that depth is
        // copied to the mask's size first.
        buffer.Blit(RenderTarget::Instance().GetActiveDepthRT(), depth);
        // Loading both keeps the cleared mask and the copied depth, which the draw below tests
        // against; afterwards the depth may be dropped.
        buffer.SetTarget(rt, LoadAction::Load, StoreAction::Store, depth, LoadAction::Load, StoreAction::DontCare);
    }
    buffer.DrawRenderers(pipelineContext.cullingResults, drawing, filtering);
}

} // namespace SrpEngine
