/*
 * Describes the settings for effects over the finished picture, and picks the set of effects for a
 * camera by its kind.
 */
#include "render/pipeline/settings/PipelinePostProcessingSetting.h"

namespace SrpEngine {

void PipelinePostProcessingSetting::Describe(TypeBuilder<PipelinePostProcessingSetting>& type) {
    type.Field("scenePostProcessing", &PipelinePostProcessingSetting::scenePostProcessing)
        .Field("uiPostProcessing", &PipelinePostProcessingSetting::uiPostProcessing)
        .Field("bloomPrefilterSize", &PipelinePostProcessingSetting::bloomPrefilterSize)
        .Field("bloomPyramidFormat", &PipelinePostProcessingSetting::bloomPyramidFormat)
        .Field("bloomPyramidSize", &PipelinePostProcessingSetting::bloomPyramidSize);
}

// The main camera is tested first, so its answer never depends on the UI tests. A camera that is
// none of the three kinds gets None, whatever the two fields hold.
PostProcessingFlag PipelinePostProcessingSetting::GetFlags(const PipelineContext& pipelineContext) const {
    if (pipelineContext.IsMainCamera()) return scenePostProcessing;
    return pipelineContext.IsUICamera() || pipelineContext.IsUISceneCamera() ? uiPostProcessing : PostProcessingFlag::None;
}

} // namespace SrpEngine
