/*
 * Turns stored keys into weak references to transforms and their renderers, and answers for each
 * prop whether walls hide it. Leaving a prop out writes only to the choices passed in; the
 * renderers themselves stay as they are.
 */
#include "render/modules/props/HiddenProps.h"

#include "render/modules/LayerBits.h"
#include "render/modules/pvs/SRPSceneOcclusionCulling.h"

namespace SrpEngine::DynLOD {

// A missing root does not use up the single run, but missing scene data does. Props found before a
// bad key stay in the list, and the later keys are dropped.
void HiddenProps::Gather(const std::vector<int>& keys, const Modules::SRPSceneData* sceneData, const SceneObject* root) {
    if (!root || std::exchange(isGathered, true)) return;
    if (!sceneData) return void(Fail("SRPSceneData丢失"));
    for (const int key : keys) {
        Transform* transform = nullptr;
        const int sceneIndex = sceneData->GetTransform(key, *root->transform, transform);
        if (sceneIndex < 0) return void(Fail("Transform结点数量对不上！请点击构建数据！"));
        if (!IsFit(*transform)) return;
        // Inactive children are gathered too, since they may be switched on later; `LeaveOut`
        // checks their state at that time.
        const std::vector<Renderer*> renderers = transform->GetComponentsInChildren<Renderer>(true);
        props.push_back({transform, sceneIndex, {renderers.begin(), renderers.end()}});
    }
}

bool HiddenProps::IsBehindWalls(size_t prop) const {
    const auto& [transform, sceneIndex, renderers] = props[prop];
    return transform && !PVS::SRPSceneOcclusionCulling::IsOcclusionVisible(*transform->sceneObject, sceneIndex);
}

void HiddenProps::LeaveOut(size_t prop, ViewChoices& choices) const {
    for (const WeakRef<Renderer>& renderer : props[prop].renderers)
        if (renderer && renderer->GetEnabled() && renderer->sceneObject->IsActiveInHierarchy())
            Modules::LayerBits::LeaveOut(choices.For(*renderer), RenderingLayerMask{~0u});
}

} // namespace SrpEngine::DynLOD
