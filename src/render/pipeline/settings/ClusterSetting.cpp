/*
 * Registers the cluster culling settings by name and keeps the early depth sizes in line with the
 * culling sizes. The nested structures describe themselves, and `ClusterSetting` includes them as
 * fields. Code that changes the settings calls `MarkDirty` afterwards.
 */
#include "render/pipeline/settings/ClusterSetting.h"

#include <algorithm>

namespace SrpEngine {

void SizeSetting::Describe(TypeBuilder<SizeSetting>& type) {
    type.Field("nearDistance", &SizeSetting::nearDistance)
        .Field("nearSize", &SizeSetting::nearSize)
        .Field("farDistance", &SizeSetting::farDistance)
        .Field("farSize", &SizeSetting::farSize);
}

void CullingSizeSetting::Describe(TypeBuilder<CullingSizeSetting>& type) {
    type.Field("useSizeCulling", &CullingSizeSetting::useSizeCulling).Field("sizeSetting", &CullingSizeSetting::sizeSetting);
}

void EarlyZSetting::Describe(TypeBuilder<EarlyZSetting>& type) {
    type.Field("useEarlyZ", &EarlyZSetting::useEarlyZ)
        .Field("includeAlphaTest", &EarlyZSetting::includeAlphaTest)
        .Field("useSizeCulling", &EarlyZSetting::useSizeCulling)
        .Field("sizeSetting", &EarlyZSetting::sizeSetting);
}

// `isDirty` isn't registered, as it only signals a change at run time.
ENGINE_DESCRIBE(ClusterSetting) {
    type.Field("useCluster", &ClusterSetting::useCluster)
        .Field("cullingShader", &ClusterSetting::cullingShader)
        .Field("useTriangleCulling", &ClusterSetting::useTriangleCulling)
        .Field("triangleCullingShader", &ClusterSetting::triangleCullingShader)
        .Field("cullingSize", &ClusterSetting::cullingSize)
        .Field("earlyZ", &ClusterSetting::earlyZ);
}

void ClusterSetting::MarkDirty() {
    isDirty = true;
    // The sizes only need to agree if both sides cull by size.
    if (!cullingSize.useSizeCulling || !earlyZ.useSizeCulling) return;
    const SizeSetting& culling = cullingSize.sizeSetting;
    SizeSetting& early = earlyZ.sizeSetting;
    // Takes over the distances so that both limits are compared at the same points, then keeps the
    // larger size at each. Culling 200/25 to 1000/50 and early 100/30 to 500/40 give 200/30 to
    // 1000/50.
    early = {.nearDistance = culling.nearDistance,
             .nearSize = std::max(early.nearSize, culling.nearSize),
             .farDistance = culling.farDistance,
             .farSize = std::max(early.farSize, culling.farSize)};
}

} // namespace SrpEngine
