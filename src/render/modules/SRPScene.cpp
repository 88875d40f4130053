/*
 * Hands a scene's instances, renderers and proxies to the modules when it is enabled, and takes
 * them back when it is disabled. `OnEnable` registers the instances, finds the mesh renderers
 * below the models' root, makes proxies for them if the settings ask for it, and gives the
 * originals to the static sorting. From then on `Execute` lets the proxies follow their originals
 * as a monitor's rendering begins, and choose as a camera's begins.
 */
#include "render/modules/SRPScene.h"

#include "render/modules/StaticSortingOrders.h"
#include "render/pipeline/Executers.h"
#include "render/pipeline/VukRenderPipelineAsset.h"

namespace SrpEngine::Modules {

ENGINE_DESCRIBE(SRPScene) {
    type.Field("assetMask", &SRPScene::assetMask)
        .Field("instancingObjectsBake", &SRPScene::instancingObjectsBake)
        .Field("sceneData", &SRPScene::sceneData)
        .Field("modelsRoot", &SRPScene::modelsRoot)
        .Field("sceneLOD", &SRPScene::sceneLOD)
        .Field("instances", &SRPScene::instances);
}

void SRPScene::SetInstances(std::vector<InstancingDrawItem> items) {
    DelInstancing();
    instances = std::move(items);
    // Before it is awake the items are only stored, and `OnEnable` registers them.
    if (IsAwake()) CreateInstancing();
}

void SRPScene::CreateInstancing() {
    for (const InstancingDrawItem& item : instances) instatncingKeys.push_back(GPUInstances::Instance().AddInstancing(item, *sceneObject));
}

void SRPScene::DelInstancing() {
    for (const int key : std::exchange(instatncingKeys, {})) GPUInstances::Instance().RemoveInstancing(key);
}

void SRPScene::OnEnable() {
    CreateInstancing();
    const SceneObject* models = modelsRoot ? modelsRoot.Get() : sceneObject->GetScene().Find("Main/Models");
    if (!models) return;
    const std::vector<MeshRenderer*> found = models->GetComponentsInChildren<MeshRenderer>();
    meshRenderers.assign(found.begin(), found.end());
    const VukRenderPipelineAsset* asset = SRPEngine::GetPipelineAsset();
    if (asset && asset->modulesSetting && asset->modulesSetting->sceneSetting.useRendererProxy) {
        rendererProxys = std::make_unique<SRPSceneRendererProxys>(*sceneObject, found, asset->modulesSetting->sceneSetting, sceneLOD.Get());
        // `Execute` uses the proxies without a test for null, so it is registered only once they
        // exist.
        Executers::Instance().AddExecuter(*this); // behind the modules, which choose for the originals
    }
    StaticSortingOrders::Instance().AddRenderers(meshRenderers);
}

void SRPScene::Execute(ProcessStep step, PipelineContext& pipelineContext) {
    if (step == ProcessStep::MonitorRenderBegin) rendererProxys->Update();
    if (step == ProcessStep::CameraRenderBegin) rendererProxys->Choose(pipelineContext.choices);
}

void SRPScene::OnDisable() {
    DelInstancing();
    // No step may reach `Execute` once the proxies are gone, hence this comes before their
    // release.
    Executers::Instance().RemoveExectuter(*this);
    rendererProxys = nullptr;
    StaticSortingOrders::Instance().RemoveRenderers(std::exchange(meshRenderers, {}));
}

} // namespace SrpEngine::Modules
