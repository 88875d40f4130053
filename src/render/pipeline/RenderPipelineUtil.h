#pragma once

#include "engine/graphics/RenderQueue.h"
#include "render/pipeline/PipelineContext.h"
#include "render/pipeline/settings/PipelineQualitySetting.h"

namespace SrpEngine {

struct RenderQueueRange {
    int first, last; // both included
};
inline constexpr RenderQueueRange opaqueQueues{0, RenderQueue::lastOpaque},
    transparentQueues{RenderQueue::lastOpaque + 1, RenderQueue::last};

// Small decisions that all draws of the pipeline share.
struct RenderPipelineUtil {
    // Returns what the context's camera sees. A simple cull leaves out lights and shadows.
    static CullingResults GetCullingResults(const PipelineContext& pipelineContext, bool isSimpleCull);

    // The lists of tags must outlive the settings.
    static DrawingSettings CreateDrawingSettings(const PipelineContext& pipelineContext, const PassTags& tags, int sortingCriteria);
    // The filter includes renderers for better devices if the quality allows it.
    static FilteringSettings CreateFilteringSettings(const PipelineContext& pipelineContext, RenderQueueRange queues,
                                                     RenderingLayerMask renderingLayerMask, int layerMask = -1);

    static void DrawSkybox(PipelineContext& pipelineContext); // that of the features, or the camera's if it clears with it

    // Draws the picture of the intermediate textures to its place on the camera's target.
    static void BlitToBackBuffer(PipelineContext& pipelineContext, CommandBuffer& buffer, const Target& colorRT, Material* material);
    // Draws into the bound target. Shaders read the picture as `_MainTex`. Without a material it is copied over the whole target.
    static void DrawFullScreen(CommandBuffer& buffer, const Target& colorRT, Material* material, const Rect& viewport);
    static void SetKeyword(PipelineContext& pipelineContext, std::string_view cmdName, PropertyName keyword, bool isOn);
};

} // namespace SrpEngine
