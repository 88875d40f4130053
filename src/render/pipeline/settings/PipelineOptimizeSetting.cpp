/*
 * Tells the type system which fields the optimization switches have. The depth and sorting groups
 * describe themselves, and the asset then adds them as two nested fields next to its plain
 * switches.
 */
#include "render/pipeline/settings/PipelineOptimizeSetting.h"

namespace SrpEngine {

void PreZSetting::Describe(TypeBuilder<PreZSetting>& type) {
    type.Field("usePreZ", &PreZSetting::usePreZ).Field("onlyAlphaTest", &PreZSetting::onlyAlphaTest);
}

void SortSettting::Describe(TypeBuilder<SortSettting>& type) {
    // The mark isDirty is left out on purpose of this list: it is state that MarkDirty sets while
    // running, not a described setting. Both criteria are plain ints that hold combined
    // SortingCriteria bits, such as RenderQueue | StateChanges.
    type.Field("useSortOptimize", &SortSettting::useSortOptimize)
        .Field("opaqueSortingCriteria", &SortSettting::opaqueSortingCriteria)
        .Field("transparentSortingCriteria", &SortSettting::transparentSortingCriteria)
        .Field("useStaticSortingOrder", &SortSettting::useStaticSortingOrder);
}

ENGINE_DESCRIBE(PipelineOptimizeSetting) {
    type.Field("desc", &PipelineOptimizeSetting::desc)
        .Field("useRenderBuffAction", &PipelineOptimizeSetting::useRenderBuffAction)
        .Field("useForwardMidLod", &PipelineOptimizeSetting::useForwardMidLod)
        .Field("preZSetting", &PipelineOptimizeSetting::preZSetting)
        .Field("sortSettting", &PipelineOptimizeSetting::sortSettting)
        .Field("forceUseShaderMid", &PipelineOptimizeSetting::forceUseShaderMid)
        .Field("forceRenderUIOpaque", &PipelineOptimizeSetting::forceRenderUIOpaque)
        .Field("openScenePlanarOcclusionCulling", &PipelineOptimizeSetting::openScenePlanarOcclusionCulling);
}

} // namespace SrpEngine
