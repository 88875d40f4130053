#include "render/looks/CullingCamera.h"

#include "engine/graphics/pipeline/RenderPipelineManager.h"
#include "engine/scene/NeedComponent.h"
#include "engine/scene/SceneObject.h"
#include "render/looks/CullingManager.h"
#include "render/pipeline/cameras/CameraUtility.h"

namespace Kestrom {

ENGINE_DESCRIBE(CullingCamera) {}

void CullingCamera::OnBeforeCull() {
    isDrawing = true;
    CullingManager::CullingRenderers(SrpEngine::CameraUtility::GetFrustumPlanes(NeedComponent<Camera>(*this)));
}

void CullingCamera::OnAfterRender() {
    if (std::exchange(isDrawing, false)) CullingManager::RestoreRenderers();
}

void CullingCamera::OnBeginRendering(RenderContext&, Camera& drawn) {
    if (drawn.sceneObject == sceneObject) OnBeforeCull();
}
void CullingCamera::OnEndRendering(RenderContext&, Camera& drawn) {
    if (drawn.sceneObject == sceneObject) OnAfterRender();
}

void CullingCamera::OnEnable() {
    RenderPipelineManager::beginCameraRendering += Bind<&CullingCamera::OnBeginRendering>(*this);
    RenderPipelineManager::endCameraRendering += Bind<&CullingCamera::OnEndRendering>(*this);
}

void CullingCamera::OnDisable() {
    RenderPipelineManager::beginCameraRendering -= Bind<&CullingCamera::OnBeginRendering>(*this);
    RenderPipelineManager::endCameraRendering -= Bind<&CullingCamera::OnEndRendering>(*this);
    OnAfterRender(); // if it happens amid its picture
}

} // namespace Kestrom
