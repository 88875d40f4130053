#include "binding/Defaults.h"
#include "world/cameras/CameraFollow.h"

namespace Client {

static void Bind(ClassTable<CameraFollow>& type) {
    type.Function("DirectControl", &CameraFollow::DirectControl)
        .Function("GetOldParameters", &CameraFollow::GetOldParameters)
        .Function("SetDistanceChangeCallback", &CameraFollow::SetDistanceChangeCallback)
        .Function("DOFieldOfView", &CameraFollow::DOFieldOfView)
        .Function("Pinch", &CameraFollow::Pinch) // as all that may change the distance, of which scripts hear
        .Function("Swipe", &CameraFollow::Swipe)
        .Function("CreateFocalPoint", [](CameraFollow& follow) { follow.CreateFocalPoint(); })
        .Function("CreateFocalPoint", &CameraFollow::CreateFocalPoint)
        .Function("Bind", &CameraFollow::Bind)
        .Variable("Target", &CameraFollow::GetTarget, &CameraFollow::SetTarget)
        .Variable("Distance", &CameraFollow::GetDistance, &CameraFollow::SetDistance)
        .Plain()
        .Function("ResetParameters", &CameraFollow::ResetParameters)
        .Function("GetAngle", &CameraFollow::GetAngle)
        .Function("SetAllowFov", &CameraFollow::SetAllowFov)
        .Function("SyncImmediate", &CameraFollow::SyncImmediate)
        .Function("UpdatePosition", &CameraFollow::UpdatePosition)
        .Function("SyncRotation", &CameraFollow::SyncRotation)
        .Function("ClearFocalPoint", &CameraFollow::ClearFocalPoint)
        .Function("MoveToTarget", &CameraFollow::MoveToTarget)
        .Function("GetFocusPosition", &CameraFollow::GetFocusPosition)
        .Function("ChangeAngle", &CameraFollow::ChangeAngle)
        .Function("SetCameraCullingPosition", &CameraFollow::SetCameraCullingPosition)
        .Fields("AllowRotation AllowXRotation AllowYRotation OriginAngle ZoomSmoothing ScaleDistance")
        .Variable("useCameraCollider", &CameraFollow::useCameraCollider)
        .Variable("MaxDistance", &CameraFollow::MaxDistance)
        .Variable("MinDistance", &CameraFollow::MinDistance)
        .Variable("MaxPitchAngle", &CameraFollow::MaxPitchAngle)
        .Variable("MinPitchAngle", &CameraFollow::MinPitchAngle)
        .Variable("TargetOffset", &CameraFollow::TargetOffset)
        .Variable("StopCameraUpdate", &CameraFollow::StopCameraUpdate)
        .Variable("AutoRotation", &CameraFollow::AutoRotation)
        .Variable("TouchGroundDis", &CameraFollow::GetTouchGroundDis, &CameraFollow::SetTouchGroundDis)
        .Variable("FovRatio", &CameraFollow::GetFovRatio, &CameraFollow::SetFovRatio)
        .Variable("FieldOfView", &CameraFollow::GetFieldOfView, &CameraFollow::SetFieldOfView);
}
EXPOSE(ClassTable, CameraFollow)

} // namespace Client
