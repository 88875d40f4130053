/*
 * Runs the level of detail work for the main camera and hands the current mesh loader to the
 * scenes that need it. Scenes and cullings register here as plain pointers, so they must remove
 * themselves before they are destroyed. In each run the scenes follow the settings first, then the
 * cullings work in the order of registration.
 */
#include "render/modules/lod/LODs.h"

#include "assets/loaders/AssetABDelegateLoader.h"
#include "assets/loaders/Loaders.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "engine/scene/SceneManager.h"
#include "render/modules/lod/SRPSceneLOD.h"
#include "render/modules/pvs/PVSRenderer.h"
#include "render/modules/pvs/SRPSceneOcclusionCulling.h"
#include "render/pipeline/settings/LodSetting.h"

#include <limits>

namespace SrpEngine::LOD {

ENGINE_DESCRIBE(LODs) {}

bool ILODCulling::Fail(std::string_view what) {
    Debug::LogError(Format("{0} [SceneLOD] {1}", SceneManager::GetActiveScene().GetName(), what));
    return false;
}

LODs::LODs() {
    Modules::Loaders::Instance().AddUser([this](Modules::IAssetLoader* loader) { SetAssetLoader(loader); });
}

void LODs::Dispose() {
    MainCameraModule::Dispose();
    SetAssetLoader(nullptr);
}

// Removing it first keeps a second registration from running it twice; it moves to the end
// instead.
void LODs::AddLodCulling(ILODCulling& lodCulling) {
    RemoveLodCulling(lodCulling);
    lodcullings.push_back(&lodCulling);
}

void LODs::AddSRPLod(SRPSceneLOD& sceneLod) {
    RemoveSRPLod(sceneLod);
    sceneLods.push_back(&sceneLod);
    sceneLod.SetAssetLoader(assetLoader.Get());
}

void LODs::SetAssetLoader(Modules::IAssetLoader* loader) {
    assetLoader = loader;
    isLoaderNew = true;
    for (SRPSceneLOD* sceneLod : FindObjectsOfType<SRPSceneLOD>(true)) sceneLod->SetAssetLoader(loader); // also those that are off
}

static void Apply(const LoadSetting& setting, Modules::IAssetLoader* loader) {
    auto* bundles = Cast<Modules::AssetABDelegateLoader>(loader);
    if (!bundles) return;
    // Counts of 0 or less mean no limit, and so does a negative cache time. A cache time of 0
    // stays 0 seconds.
    const auto orAll = [](int count) { return count > 0 ? count : std::numeric_limits<int>::max(); };
    const float seconds = setting.cacheTime < 0 ? std::numeric_limits<float>::infinity() : static_cast<float>(setting.cacheTime);
    bundles->loadSetting = {orAll(setting.loadMeshPerFrame), setting.asyncLoadThreadCount, seconds};
}

void LODs::Work(PipelineContext& pipelineContext) {
    // This and the gap test come before the loader is checked, so they also happen while there is
    // none.
    PVS::SRPMeshSceneObject::ChooseAll(pipelineContext.choices);
    PVS::SRPSceneOcclusionCulling::SetHasGap(std::ranges::any_of(sceneLods, [&](const SRPSceneLOD* sceneLod) {
        const SceneLodCulling* culling = sceneLod->GetCulling();
        return culling && culling->HasGap(*pipelineContext.camera);
    }));
    if (!assetLoader) return;
    LodSetting& setting = *pipelineContext.lodSetting;
    // Reading the flag clears it. Without a loader this isn't reached, so a change of settings
    // waits until one is there.
    const bool isDirty = std::exchange(setting.isDirty, false);
    // The exchange stands first so that `isLoaderNew` is cleared even when the settings are dirty
    // too.
    if (std::exchange(isLoaderNew, false) || isDirty) Apply(setting.loadSetting, assetLoader.Get());
    // May end cullings and add new ones, so it has to be done before the loop over them.
    for (SRPSceneLOD* sceneLod : sceneLods) sceneLod->Follow(setting);
    for (size_t i = 0; i < lodcullings.size(); ++i) {
        ILODCulling& culling = *lodcullings[i];
        pipelineContext.Run(culling.GetSection(), PipelineContext::ProfilingLevel::Level2, [&] {
            if (isDirty) culling.SetDirty();
            culling.Culling(pipelineContext);
        });
    }
}

} // namespace SrpEngine::LOD
