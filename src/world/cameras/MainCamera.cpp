/*
 * Two helpers act on the main camera: one finds what lies under a screen point, the other undoes a
 * change of its field of view.
 */
#include "world/cameras/MainCamera.h"

#include "engine/physics/Physics.h"
#include "engine/physics/colliders/Collider.h"
#include "render/pipeline/cameras/Cameras.h"
#include "world/cameras/CameraFollow.h"

namespace Client {

SceneObject* MainCameraRaycast(const Vector2& screenPoint, int layerMask) {
    const Camera* camera = SrpEngine::Cameras::GetMainCamera();
    RaycastHit hit;
    const bool isHit = camera && Physics::Raycast(camera->ScreenPointToRay({screenPoint.x, screenPoint.y, 0}), hit, {.mask = layerMask});
    return isHit ? hit.collider->sceneObject : nullptr;
}

void ForceReSetCamera() {
    const Camera* camera = Camera::Main();
    // A camera that is disabled, or has no CameraFollow on it or above, stays as it is.
    auto* follow = camera && camera->IsActiveAndEnabled() ? camera->GetComponentInParent<CameraFollow>() : nullptr;
    if (follow) follow->SetFieldOfView(0);
}

} // namespace Client
