/*
 * Resolves the scene's effect keys into props once, then stays registered with `LODs` while
 * enabled. Culling reads the occlusion result of each prop anew and writes those behind walls into
 * the pipeline's choices.
 */
#include "render/modules/props/DynLODEffectSRPScene.h"

namespace SrpEngine::DynLOD {

ENGINE_DESCRIBE(DynLODEffectSRPScene) {
    type.Field("dynLodEffectCullingRoot", &DynLODEffectSRPScene::dynLodEffectCullingRoot)
        .Field("dynLodEffectCullingRootBack", &DynLODEffectSRPScene::dynLodEffectCullingRootBack)
        .Field("sceneLODsData", &DynLODEffectSRPScene::sceneLODsData)
        .Field("sceneData", &DynLODEffectSRPScene::sceneData);
}

// `Gather` returns at once on later enables, so switching the component off and on only renews its
// registration.
void DynLODEffectSRPScene::OnEnable() {
    if (!sceneLODsData) return;
    Gather(sceneLODsData->keyList, sceneData.Get(), dynLodEffectCullingRoot.Get());
    LOD::LODs::Instance().AddLodCulling(*this);
}

void DynLODEffectSRPScene::OnDisable() { LOD::LODs::Instance().RemoveLodCulling(*this); }

void DynLODEffectSRPScene::Culling(PipelineContext& pipelineContext) {
    for (size_t i = 0; i < GetCount(); ++i)
        if (IsBehindWalls(i)) LeaveOut(i, pipelineContext.choices);
}

} // namespace SrpEngine::DynLOD
