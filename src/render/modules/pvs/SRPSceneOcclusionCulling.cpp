/*
 * Looks up the main camera's cell in each late frame and keeps the index of its visibility table.
 * The static queries read that table through the newest enabled instance. Whenever a link is
 * missing, such as the instance, data, cell or table, they answer that things are visible.
 */
#include "render/modules/pvs/SRPSceneOcclusionCulling.h"

#include "engine/platform/Debug.h"
#include "render/pipeline/cameras/Cameras.h"

namespace SrpEngine::PVS {

ENGINE_DESCRIBE(SRPSceneOcclusionCulling) { type.Field("data", &SRPSceneOcclusionCulling::data); }

const PVSInfo* SRPSceneOcclusionCulling::FindInfo() {
    return instance && instance->enable && !hasGap && instance->data ? instance->data->GetPVSInfo(instance->infoIndex) : nullptr;
}

bool SRPSceneOcclusionCulling::IsOcclusionVisible(const SceneObject& thing, int sceneIndex) {
    const PVSInfo* info = FindInfo();
    if (!info || sceneIndex < 0 || static_cast<size_t>(sceneIndex) >= info->visibleObjs.size()) return true;
    // A scene index has meaning only in its own scene, so a 0 in the table hides nothing that
    // belongs to another scene.
    return info->visibleObjs[static_cast<size_t>(sceneIndex)] || thing.GetScene() != instance->sceneObject->GetScene();
}

bool SRPSceneOcclusionCulling::IsPlanarHighQuality() { return !FindInfo() || instance->usePlanarHighQuality; }

void SRPSceneOcclusionCulling::OnEnable() {
    if (instance) Debug::LogError("[SRPSceneOcclusionCulling]当前场景存在多个实例");
    instance = this;
}

void SRPSceneOcclusionCulling::OnLateFrame() {
    const Camera* camera = Cameras::GetMainCamera();
    const int index = camera && data ? data->GetCellIndex(camera->transform->GetPosition()) : -1;
    // Cleared before the early return, so that a camera outside the cells does not keep the table
    // of the last one.
    infoIndex = -1;
    if (index < 0) return;
    const PVSCell& cell = data->cells[static_cast<size_t>(index)];
    usePlanarHighQuality = cell.usePlanarHighQuality;
    infoIndex = cell.pvsInfoIndex;
}

void SRPSceneOcclusionCulling::OnDisable() {
    infoIndex = -1;
    // An older instance that goes must not clear a newer one.
    if (instance == this) instance = nullptr;
}

} // namespace SrpEngine::PVS
