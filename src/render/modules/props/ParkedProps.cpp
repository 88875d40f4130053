/*
 * Remembers each prop with its parent at the time of gathering, then moves it between that home
 * and a back root. `Gather` has to come before the first `Park`, because it reads the homes from
 * the hierarchy as it stands.
 */
#include "render/modules/props/ParkedProps.h"

#include "engine/scene/Transform.h"
#include "render/modules/pvs/SRPSceneOcclusionCulling.h"

namespace SrpEngine::DynLOD {

void ParkedProps::Gather(const std::vector<int>& keys, const Modules::SRPSceneData* sceneData, const SceneObject* root) {
    if (!root || std::exchange(isGathered, true)) return;
    if (!sceneData) return void(Fail("SRPSceneData丢失"));
    for (const int key : keys) {
        Transform* transform = nullptr;
        const int sceneIndex = sceneData->GetTransform(key, *root->transform, transform);
        if (sceneIndex < 0) return void(Fail("Transform结点数量对不上！请点击构建数据！"));
        if (!IsFit(*transform)) return;
        props.push_back({transform, transform->GetParent(), sceneIndex});
    }
}

bool ParkedProps::IsBehindWalls(size_t prop) const { return !PVS::SRPSceneOcclusionCulling::IsOcclusionVisible(props[prop].sceneIndex); }

// A prop that is gone, already in place or without a target is left alone, and its flag keeps its
// old value. So a later call can still move it once a target exists. Passing false to `SetParent`
// keeps the local pose.
bool ParkedProps::Park(size_t index, bool isParked, const SceneObject* backRoot) {
    Prop& prop = props[index];
    Transform* target = isParked ? (backRoot ? backRoot->transform : nullptr) : prop.home.Get();
    if (prop.isParked == isParked || !prop.transform || !target) return false;
    prop.isParked = isParked;
    prop.transform->SetParent(target, false);
    return true;
}

} // namespace SrpEngine::DynLOD
