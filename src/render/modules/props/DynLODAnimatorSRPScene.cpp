/*
 * Leaves out a scene's animated props that look too small or stand behind walls. Enabling gathers
 * them, sets their animators to stop completely when culled and registers for culling; disabling
 * undoes the last two. One index stands for a prop, its animator's own mode, its box and its
 * avatar data.
 */
#include "render/modules/props/DynLODAnimatorSRPScene.h"

#include "engine/object/text/Format.h"
#include "render/pipeline/settings/LodSetting.h"

namespace SrpEngine::DynLOD {

static constexpr float nearSize = 2; // no far thing is as large

ENGINE_DESCRIBE(DynLODAnimatorSRPScene) {
    type.Field("dynLodAniCullingRoot", &DynLODAnimatorSRPScene::dynLodAniCullingRoot)
        .Field("dynLodAniCullingRootBack", &DynLODAnimatorSRPScene::dynLodAniCullingRootBack)
        .Field("sceneLODsData", &DynLODAnimatorSRPScene::sceneLODsData)
        .Field("sceneData", &DynLODAnimatorSRPScene::sceneData);
}

bool DynLODAnimatorSRPScene::IsFit(Transform& prop) const {
    return prop.GetComponent<Animator>() || Fail(Format("animator 组件丢失！请点击构建数据！{0}", prop.GetName()));
}

// Null if the prop or its animator is gone; callers skip those.
Animator* DynLODAnimatorSRPScene::FindAnimator(size_t prop) const {
    const Transform* transform = Find(prop);
    return transform ? transform->GetComponent<Animator>() : nullptr;
}

void DynLODAnimatorSRPScene::OnEnable() {
    if (!sceneLODsData) return;
    Gather(sceneLODsData->keyList, sceneData.Get(), dynLodAniCullingRoot.Get());
    ownModes.resize(GetCount());
    for (size_t i = 0; i < GetCount(); ++i)
        if (Animator* animator = FindAnimator(i)) ownModes[i] = std::exchange(animator->cullingMode, AnimatorCullingMode::CullCompletely);
    // A copy, so that fitting it to the number of props leaves the asset alone.
    std::vector<Bounds> boxes = sceneLODsData->bounds;
    boxes.resize(GetCount());
    sizes.SetBoxes(boxes, nearSize);
    LOD::LODs::Instance().AddLodCulling(*this);
}

void DynLODAnimatorSRPScene::Culling(PipelineContext& pipelineContext) {
    const CpuCullingSetting& setting = pipelineContext.lodSetting->cpuCullingSetting;
    sizes.Step({.nearDistance = setting.minAnimatorCullDistance, .nearSize = nearSize, .waits = true});
    for (size_t i = 0; i < GetCount(); ++i) {
        const float size = sizes[i], smallest = sceneLODsData->GetAvatarSceneInfo(i).cullScreenSize;
        // A size of `nearSize` or more never counts as small, whatever the factor. Below that,
        // 0.03 with a factor of 0.5 is 0.015 and falls short of a limit of 0.02.
        const bool isSmall = size < nearSize && size * setting.screenSizeAnimatorMulFactor < smallest;
        // Props out of view are not passed on, and the walls are not asked about them.
        if (size != Modules::BoxSizes::outOfView && (isSmall || IsBehindWalls(i))) LeaveOut(i, pipelineContext.choices);
    }
}

void DynLODAnimatorSRPScene::OnDisable() {
    LOD::LODs::Instance().RemoveLodCulling(*this);
    for (size_t i = 0; i < GetCount(); ++i)
        if (Animator* animator = FindAnimator(i)) animator->cullingMode = ownModes[i];
}

} // namespace SrpEngine::DynLOD
