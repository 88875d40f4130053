/*
 * Describes the camera classes to scripts, one Bind overload and one EXPOSE line per class. Where
 * a table calls Plain(), the order of entries carries meaning: members that may end up calling
 * scripts are registered before it, and those after it are taken not to. Moving an entry across
 * that call therefore changes what is promised about it, even though its name and its member stay
 * the same.
 */
#include "binding/Defaults.h"
#include "world/cameras/CameraCullingDistance.h"
#include "world/cameras/CameraFadeInAndOut.h"
#include "world/cameras/CameraFollow.h"
#include "world/cameras/SimpleCamera.h"
#include "world/cameras/Snapshots.h"

namespace Client {

// Before adding a method, check whether it can change the distance, directly or through another
// method. If it can, it belongs above Plain() with Pinch and Distance, since a change of distance
// calls scripts; otherwise it can go below.
static void Bind(ClassTable<CameraFollow>& type) {
    // CreateFocalPoint is registered twice because a pointer to a member carries no default
    // arguments. The lambda makes the call without arguments, where C++ fills in the defaults, and
    // the second entry takes the full list. Target, Distance, TouchGroundDis, FovRatio and
    // FieldOfView use a getter and a setter, so assigning them from a script runs code, unlike
    // MaxDistance and its neighbours, which are bound straight to the member.
    type.Function("DirectControl", &CameraFollow::DirectControl)
        .Function("GetOldParameters", &CameraFollow::GetOldParameters)
        .Function("SetDistanceChangeCallback", &CameraFollow::SetDistanceChangeCallback)
        .Function("DOFieldOfView", &CameraFollow::DOFieldOfView)
        .Function("Pinch", &CameraFollow::Pinch) // not plain, as it may change the distance, which calls scripts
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

static void Bind(ClassTable<SimpleCamera>& type) {
    // Plain() comes first, so the whole table falls under it: a member added here must not lead
    // back into scripts.
    type.Plain()
        .Function("MoveToTarget", &SimpleCamera::MoveToTarget)
        .Function("ChangeAngle", &SimpleCamera::ChangeAngle)
        .Function("OnDrag", &SimpleCamera::OnDrag)
        .Fields("MinDistance MaxDistance Target TargetOffset Angle")
        .Variable("StopCameraUpdate", &SimpleCamera::StopCameraUpdate);
}
EXPOSE(ClassTable, SimpleCamera)

static void Bind(ClassTable<CameraSnapshot>& type) {
    type.Function("SnapShot", &CameraSnapshot::SnapShot).Function("DelSnapShotImg", &CameraSnapshot::DelSnapShotImg).Fields("needBlur");
}
EXPOSE(ClassTable, CameraSnapshot)

static void Bind(ClassTable<UiCameraSnapShot>& type) {
    type.Function("TakeSnapshot", &UiCameraSnapShot::TakeSnapshot)
        .Function("GetSnapshotImage", &UiCameraSnapShot::GetSnapshotImage)
        .Function("ReleaseSnapshot", &UiCameraSnapShot::ReleaseSnapshot);
}
EXPOSE(ClassTable, UiCameraSnapShot)

static void Bind(ClassTable<CameraCullingDistance>& type) { type.Function("UpdateDistances", &CameraCullingDistance::UpdateDistances); }
EXPOSE(ClassTable, CameraCullingDistance)

static void Bind(ClassTable<CameraFadeInAndOut>& type) {
    // Instance is registered with Static, so it belongs to the class and scripts can ask for it
    // before they hold an object; the functions beside it are members and need one.
    type.Function("TriggerFade", &CameraFadeInAndOut::TriggerFade)
        .Function("SetCameraDepth", &CameraFadeInAndOut::SetCameraDepth)
        .Fields("time")
        .Static("Instance", &CameraFadeInAndOut::Instance);
}
EXPOSE(ClassTable, CameraFadeInAndOut)

} // namespace Client
