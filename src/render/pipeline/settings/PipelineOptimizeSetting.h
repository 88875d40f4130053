#pragma once

#include "engine/graphics/pipeline/Drawing.h"
#include "engine/scene/ScriptableObject.h"

namespace SrpEngine {

// Draws only the depth first, so that hidden surfaces are never lit. The later passes need not cut out holes again.
struct PreZSetting {
    bool usePreZ = false;
    bool onlyAlphaTest = true;

    static void Describe(TypeBuilder<PreZSetting>& type);
};

// Sorts things in another order than near before far. That costs some overdraw and saves changes of state.
struct SortSettting {
    bool isDirty = false;
    bool useSortOptimize = false;
    int opaqueSortingCriteria = SortingCriteria::RenderQueue | SortingCriteria::StateChanges;
    int transparentSortingCriteria = SortingCriteria::Transparent;
    bool useStaticSortingOrder = false;

    static void Describe(TypeBuilder<SortSettting>& type);
};

// Switches that save time as long as content follows their rules. Look here first when a picture is wrong.
class PipelineOptimizeSetting : public ScriptableObject {
    ENGINE_TYPE(PipelineOptimizeSetting, ScriptableObject)

public:
    std::string desc =
        "该优化文件配置得当将带来不少的性能提升，其他不影响品质效果，但却可能是各种奇奇怪怪的渲染Bug之源，使用该文件优化的人应该"
        "相当理解其优化原理和可能导致的渲染问题。因此出现渲染问题可以尝试关掉优化"; // for authors
    bool useRenderBuffAction = false;                                               // targets are not loaded or stored without need
    bool useForwardMidLod = false;                                                  // far things are drawn by their `Forward_Mid` passes
    PreZSetting preZSetting;
    SortSettting sortSettting;
    bool forceUseShaderMid = false;   // near things, too
    bool forceRenderUIOpaque = false; // screens may hold opaque things
    bool openScenePlanarOcclusionCulling = false;

    void MarkDirty() { sortSettting.isDirty = true; }
};

} // namespace SrpEngine
