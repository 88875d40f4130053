#pragma once

#include "render/modules/lod/SceneLodCulling.h"

namespace SrpEngine {
class LodSetting;
}
namespace Engine {
class RenderSettings;
}

namespace SrpEngine::LOD {

// Levels of detail for a scene, by its data.
class SRPSceneLOD : public Behaviour {
    ENGINE_TYPE(SRPSceneLOD, Behaviour)

public:
    Ref<SceneObject> lodCullingRoot; // where the data's keys begin; null: this object
    Ref<SceneLODsData> lodData;
    bool useEvalute = true; // a quick estimate of sizes
    Ref<Modules::SRPSceneData> srpSceneData;

    SceneObject& GetLodCullingRoot() const { return lodCullingRoot ? *lodCullingRoot : *sceneObject; }
    SceneLodCulling* GetCulling() const { return sceneLodCulling.get(); } // null while things keep their detail
    void SetAssetLoader(Modules::IAssetLoader* loader);
    void SetDirty(bool isRefreshNow); // collects everything again, in the next frame at the latest
    void Follow(const LodSetting& setting);

private:
    Ref<SceneLODsData> actLodData;                                         // used by the culling
    enum class Form { Off, ByProcessor, ByCard } form = Form::ByProcessor; // as the settings want it
    bool isDirty = false;
    Modules::SceneThings things; // these two outlive the culling
    SceneLodMeshPool meshPool;
    std::unique_ptr<SceneLodCulling> sceneLodCulling;

    std::vector<int> lightMapIndexOffsetMap; // of the levels from 1 on: where their light maps begin among those of the active scene
    WeakRef<RenderSettings> lightMapsOwner;

    static Form FindForm(const LodSetting& setting);
    void FindThings();
    void TryRefresh();
    void EndCulling();
    void UpdateLodLightMaps();

    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;
    void OnDestroy() override { meshPool.Disopse(); }
};

} // namespace SrpEngine::LOD
