/*
 * Brackets one camera's picture: renderers without a visible box are switched off before culling
 * and released after drawing or when the component is disabled.
 */
#include "render/looks/CullingCamera.h"

#include "engine/scene/NeedComponent.h"
#include "render/looks/CullingManager.h"
#include "render/pipeline/cameras/CameraUtility.h"

namespace Kestrom {

ENGINE_DESCRIBE(CullingCamera) {}

void CullingCamera::OnBeforeCull() {
    isDrawing = true;
    CullingManager::CullingRenderers(SrpEngine::CameraUtility::GetFrustumPlanes(NeedComponent<Camera>(*this)));
}

void CullingCamera::OnAfterRender() {
    // Reading the flag also clears it, so OnDisable after a finished picture does not restore a
    // second time.
    if (std::exchange(isDrawing, false)) CullingManager::RestoreRenderers();
}

void CullingCamera::OnDisable() {
    OnAfterRender(); // if it happens amid its picture
}

} // namespace Kestrom
