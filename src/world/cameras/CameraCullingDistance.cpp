/*
 * Hands its culling distances, indexed by layer, to the scene optimizer at the start and after an
 * accepted change.
 */
#include "world/cameras/CameraCullingDistance.h"

#include "render/scene/SceneOptimizeMgr.h"

namespace Client {

ENGINE_DESCRIBE(CameraCullingDistance) { type.Field("cullDistances", &CameraCullingDistance::cullDistances); }

void CameraCullingDistance::UpdateDistances() const { SceneOptimizeMgr::SetCullDistances(cullDistances); }

void CameraCullingDistance::SetDistance(int layer, float distance) {
    if (layer < 0 || layer >= 32 || distance < 0) return;
    // The described field may hold another number of entries, and the index must fit.
    cullDistances.resize(32);
    cullDistances[static_cast<size_t>(layer)] = distance;
    UpdateDistances();
}

} // namespace Client
