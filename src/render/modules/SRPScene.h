#pragma once

#include "render/modules/SRPSceneRendererProxys.h"
#include "render/modules/instances/GPUInstances.h"

namespace SrpEngine::Modules {

// The root of a scene that is prepared for the modules. It hands them what they draw or sort for it.
class SRPScene : public Behaviour, public IExecute {
    ENGINE_TYPE(SRPScene, Behaviour)

public:
    AssetMaskFlag assetMask = AssetMaskFlag::Scene;
    Ref<SceneObject> instancingObjectsBake; // below it the builder finds what becomes `instances`
    Ref<SRPSceneData> sceneData;
    Ref<SceneObject> modelsRoot; // above all that stands still; null: "Main/Models" of this scene
    Ref<LOD::SRPSceneLOD> sceneLOD;
    std::vector<InstancingDrawItem> instances;

    void SetInstances(std::vector<InstancingDrawItem> items);
    void CreateInstancing();
    void DelInstancing();
    void Execute(ProcessStep step, PipelineContext& pipelineContext) override; // while it has proxies

private:
    std::vector<int> instatncingKeys;
    std::vector<WeakRef<MeshRenderer>> meshRenderers;
    std::unique_ptr<SRPSceneRendererProxys> rendererProxys;

    void OnEnable() override;
    void OnDisable() override;
};

} // namespace SrpEngine::Modules
