/*
 * Keeps one culling alive for a scene and rebuilds it when its data, settings, loader or lightmap
 * owner change. Such changes set a dirty flag, and `TryRefresh` then ends the old culling, updates
 * the lightmaps and starts a new one on the processor or the graphics card. `LODs` runs the
 * culling through a plain pointer, so it is registered after it is made and removed before it is
 * destroyed.
 */
#include "render/modules/lod/SRPSceneLOD.h"

#include "engine/graphics/Texture2D.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "render/modules/lod/SceneLODCullingGPU.h"
#include "render/pipeline/SystemInfos.h"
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
    // Without settings the processor does the work. The culling itself is made later, by
    // `TryRefresh`.
    const VukRenderPipelineAsset* asset = SRPEngine::GetPipelineAsset();
    form = asset && asset->lodSetting ? FindForm(*asset->lodSetting) : Form::ByProcessor;
    isDirty = true;
    FindThings(); // before scripts change the scene
    LODs::Instance().AddSRPLod(*this);
}

void SRPSceneLOD::OnDisable() {
    LODs::Instance().RemoveSRPLod(*this);
    EndCulling();
}

void SRPSceneLOD::OnFrame() {
    if (lodData != actLodData || lightMapsOwner != &RenderSettings::BakedFor(*sceneObject)) isDirty = true;
    TryRefresh();
    if (sceneLodCulling) sceneLodCulling->useEvalute = useEvalute;
}

void SRPSceneLOD::SetAssetLoader(Modules::IAssetLoader* loader) {
    if (meshPool.IsLoader(loader)) return;
    // The culling works with the pool, so it ends before the pool changes its loader.
    EndCulling();
    meshPool.SetAssetLoder(loader);
    isDirty = true;
}

void SRPSceneLOD::SetDirty(bool isRefreshNow) {
    isDirty = true;
    if (isRefreshNow) TryRefresh();
}

SRPSceneLOD::Form SRPSceneLOD::FindForm(const LodSetting& setting) {
    if (setting.analyze.off) return Form::Off;
    const bool canCard = SystemInfos::IsSupportComputeShader() && SystemInfos::IsSupportsAsyncGPUReadback();
    return setting.useGPUDriven && setting.gpuCullingSetting.cullingShader && canCard ? Form::ByCard : Form::ByProcessor;
}

void SRPSceneLOD::Follow(const LodSetting& setting) {
    const Form wanted = FindForm(setting);
    // Rebuilds at once, so that the new culling is registered before `LODs` goes through its list
    // in the same frame.
    if (std::exchange(form, wanted) != wanted) SetDirty(true);
}

void SRPSceneLOD::EndCulling() {
    if (!sceneLodCulling) return;
    LODs::Instance().RemoveLodCulling(*sceneLodCulling);
    sceneLodCulling = nullptr;
}

void SRPSceneLOD::FindThings() {
    Transform* root = GetLodCullingRoot().transform;
    // Found things are kept as long as data and root are the same.
    if (!things.IsOf(srpSceneData.Get(), root)) things = {srpSceneData.Get(), root};
    if (!lodData || !things.HasData()) return;
    Transform* thing = nullptr;
    for (const int key : lodData->keyList)
        if (things.GetTransform(key, thing) < 0) return;
}

void SRPSceneLOD::TryRefresh() {
    if (!std::exchange(isDirty, false)) return;
    EndCulling();
    // The flag is already cleared here, but `OnEnable` sets it again.
    if (!IsAwake()) return;
    // This and the lightmap owner are set even if no culling follows. Otherwise `OnFrame` would
    // see a difference and refresh in every frame.
    actLodData = lodData;
    UpdateLodLightMaps();
    if (!actLodData || form == Form::Off || !meshPool.HasLoader()) return;
    FindThings();
    const auto begin = [&]<class C>(std::type_identity<C>) {
        sceneLodCulling = std::make_unique<C>(things, *actLodData, meshPool, lightMapIndexOffsetMap);
    };
    if (form == Form::ByCard)
        begin(std::type_identity<SceneLODCullingGPU>());
    else
        begin(std::type_identity<SceneLODCullingCPU>());
    LODs::Instance().AddLodCulling(*sceneLodCulling);
}

// Adds the light maps of the reduced levels behind the scene's own, unless they are there already.
void SRPSceneLOD::UpdateLodLightMaps() {
    RenderSettings& settings = RenderSettings::BakedFor(*sceneObject);
    lightMapsOwner = &settings;
    lightMapIndexOffsetMap.clear();
    if (!lodData) return;
    std::vector<LightmapData>& all = settings.lightmaps;
    for (const LightMapTexture& level : lodData->lightMapTextures) {
        std::vector<LightmapData> own;
        // Empty entries are dropped, so the level's indices count only the textures that exist.
        for (const Ref<Texture2D>& texture : level.lightmapColors)
            if (texture) own.push_back({texture});
        const auto isSame = [](const LightmapData& a, const LightmapData& b) { return a.lightmapColor == b.lightmapColor; };
        const auto found = std::ranges::search(all, own, isSame).begin();
        // If the block isn't found, `found` is the end, which is where it is about to be added.
        // With 3 lightmaps in the scene and 2 for this level, the offset is 3 and the list grows
        // to 5; the next refresh finds the block at 3 and adds nothing. The offset must be taken
        // before the insertion, which may invalidate `found`.
        lightMapIndexOffsetMap.push_back(static_cast<int>(found - all.begin()));
        if (found == all.end()) all.insert(all.end(), own.begin(), own.end());
    }
}

} // namespace SrpEngine::LOD
