/*
 * On start writes each entry's light map index and scale and offset to its renderer, replacing
 * what the renderer had.
 */
#include "render/scene/PrefabLightmap.h"

namespace Client {

void PrefabLightmap::PrefabLightmapData::Describe(TypeBuilder<PrefabLightmapData>& type) {
    type.Field("meshRenderer", &PrefabLightmapData::meshRenderer)
        .Field("index", &PrefabLightmapData::index)
        .Field("scaleOffset", &PrefabLightmapData::scaleOffset);
}

ENGINE_DESCRIBE(PrefabLightmap) { type.Field("dataList", &PrefabLightmap::dataList); }

void PrefabLightmap::OnStart() {
    for (const auto& [renderer, index, scaleOffset] : dataList) {
        // An entry whose renderer is gone is passed over, and the rest still get theirs.
        if (!renderer) continue;
        renderer->lightmapIndex = index;
        renderer->lightmapScaleOffset = scaleOffset;
    }
}

} // namespace Client
