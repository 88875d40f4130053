#include "render/modules/props/DynLODEffectSRPScene.h"

namespace SrpEngine::DynLOD {

ENGINE_DESCRIBE(DynLODEffectSRPScene) {
    type.Field("dynLodEffectCullingRoot", &DynLODEffectSRPScene::dynLodEffectCullingRoot)
        .Field("dynLodEffectCullingRootBack", &DynLODEffectSRPScene::dynLodEffectCullingRootBack)
        .Field("sceneLODsData", &DynLODEffectSRPScene::sceneLODsData)
        .Field("sceneData", &DynLODEffectSRPScene::sceneData);
}

void DynLODEffectSRPScene::OnEnable() {
    if (!sceneLODsData) return;
    Gather(sceneLODsData->keyList, sceneData.Get(), dynLodEffectCullingRoot.Get());
    LOD::LODs::Instance().AddLodCulling(*this);
}

void DynLODEffectSRPScene::Culling(PipelineContext&) {
    for (size_t i = 0; i < GetCount(); ++i) Park(i, IsBehindWalls(i), dynLodEffectCullingRootBack.Get());
}

void DynLODEffectSRPScene::OnDisable() {
    LOD::LODs::Instance().RemoveLodCulling(*this);
    for (size_t i = 0; i < GetCount(); ++i) Park(i, false, nullptr);
}

} // namespace SrpEngine::DynLOD
