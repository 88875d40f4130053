#include "render/modules/pvs/SRPSceneOcclusionCulling.h"

#include "engine/platform/Debug.h"
#include "render/pipeline/cameras/Cameras.h"

namespace SrpEngine::PVS {

ENGINE_DESCRIBE(SRPSceneOcclusionCulling) { type.Field("data", &SRPSceneOcclusionCulling::data); }

bool SRPSceneOcclusionCulling::IsOcclusionVisible(int sceneIndex) {
    if (!instance || !instance->enable || !instance->current || sceneIndex < 0) return true;
    const std::vector<uint8_t>& visible = instance->current->visibleObjs;
    return static_cast<size_t>(sceneIndex) >= visible.size() || visible[static_cast<size_t>(sceneIndex)];
}

bool SRPSceneOcclusionCulling::IsPlanarHighQuality() {
    return !instance || !instance->enable || !instance->current || instance->usePlanarHighQuality;
}

void SRPSceneOcclusionCulling::OnEnable() {
    if (instance) Debug::LogError("[SRPSceneOcclusionCulling]当前场景存在多个实例");
    instance = this;
}

void SRPSceneOcclusionCulling::OnLateFrame() {
    const Camera* camera = Cameras::GetMainCamera();
    const int index = camera && data ? data->GetCellIndex(camera->transform->GetPosition()) : -1;
    current = nullptr;
    if (index < 0) return;
    const PVSCell& cell = data->cells[static_cast<size_t>(index)];
    usePlanarHighQuality = cell.usePlanarHighQuality;
    current = data->GetPVSInfo(cell.pvsInfoIndex);
}

void SRPSceneOcclusionCulling::OnDisable() {
    current = nullptr;
    if (instance == this) instance = nullptr;
}

} // namespace SrpEngine::PVS
