#include "render/modules/lod/SRPSceneLOD.h"

#include "engine/graphics/Texture2D.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "render/pipeline/VukRenderPipelineAsset.h"

#include <algorithm>

namespace SrpEngine::LOD {

ENGINE_DESCRIBE(SRPSceneLOD) {
    type.Field("lodCullingRoot", &SRPSceneLOD::lodCullingRoot)
        .Field("lodData", &SRPSceneLOD::lodData)
        .Field("useEvalute", &SRPSceneLOD::useEvalute)
        .Field("srpSceneData", &SRPSceneLOD::srpSceneData);
}

void SRPSceneLOD::OnEnable() {
    const VukRenderPipelineAsset* asset = SRPEngine::GetPipelineAsset();
    isOffInSetting = asset && asset->lodSetting && asset->lodSetting->analyze.off;
    isDirty = true; // the scene may become the active one only now, and its light maps count
    LODs::Instance().AddSRPLod(*this);
}

void SRPSceneLOD::OnDisable() {
    LODs::Instance().RemoveSRPLod(*this);
    EndCulling();
}

void SRPSceneLOD::OnFrame() {
    if (lodData != actLodData || lightMapsOwner != &RenderSettings::Active()) isDirty = true;
    TryRefresh();
    if (sceneLodCulling) sceneLodCulling->useEvalute = useEvalute;
}

void SRPSceneLOD::SetAssetLoader(Modules::IAssetLoader* loader) {
    if (meshPool.IsLoader(loader)) return;
    EndCulling(); // which shows meshes of the old one
    meshPool.SetAssetLoder(loader);
    isDirty = true;
}

void SRPSceneLOD::SetDirty(bool isRefreshNow) {
    isDirty = true;
    if (isRefreshNow) TryRefresh();
}

void SRPSceneLOD::Follow(const LodSetting& setting) {
    if (std::exchange(isOffInSetting, setting.analyze.off) != setting.analyze.off) SetDirty(true);
}

void SRPSceneLOD::EndCulling() {
    if (!sceneLodCulling) return;
    LODs::Instance().RemoveLodCulling(*sceneLodCulling);
    sceneLodCulling = nullptr;
}

void SRPSceneLOD::TryRefresh() {
    if (!std::exchange(isDirty, false)) return;
    EndCulling();
    if (!IsActiveAndEnabled()) return;
    actLodData = lodData;
    UpdateLodLightMaps();
    if (!actLodData || isOffInSetting || !meshPool.HasLoader()) return;
    sceneLodCulling =
        std::make_unique<SceneLODCullingCPU>(GetLodCullingRoot(), srpSceneData.Get(), *actLodData, meshPool, lightMapIndexOffsetMap);
    LODs::Instance().AddLodCulling(*sceneLodCulling);
}

// Puts those of the reduced levels behind the scene's own, unless they are there already.
void SRPSceneLOD::UpdateLodLightMaps() {
    RenderSettings& settings = RenderSettings::Active();
    lightMapsOwner = &settings;
    lightMapIndexOffsetMap.clear();
    if (!lodData) return;
    std::vector<LightmapData>& all = settings.lightmaps;
    for (const LightMapTexture& level : lodData->lightMapTextures) {
        std::vector<LightmapData> own;
        for (const Ref<Texture2D>& texture : level.lightmapColors)
            if (texture) own.push_back({texture});
        const auto isSame = [](const LightmapData& a, const LightmapData& b) { return a.lightmapColor == b.lightmapColor; };
        const auto found = std::ranges::search(all, own, isSame).begin();
        lightMapIndexOffsetMap.push_back(static_cast<int>(found - all.begin()));
        if (found == all.end()) all.insert(all.end(), own.begin(), own.end());
    }
}

} // namespace SrpEngine::LOD
