/*
 * Turns objects a little every frame, or late in the frame to face against a camera's view, and
 * lists the fields of these components to the engine.
 */
#include "world/actors/Rotators.h"

#include "engine/platform/Time.h"
#include "engine/scene/Transform.h"
#include "render/pipeline/cameras/Cameras.h"

namespace Client {

ENGINE_DESCRIBE(SelfRotate) { type.Field("x", &SelfRotate::x).Field("y", &SelfRotate::y).Field("z", &SelfRotate::z); }

// Scaled by the frame's length, so the frame rate doesn't matter: 90 degrees a second turn it by
// 1.8 degrees in 0.02 seconds.
void SelfRotate::OnFrame() { transform->Rotate(Vector3{x, y, z} * Time::GetDeltaTime()); }

ENGINE_DESCRIBE(RotateThis) {
    type.Field("rotationSpeedX", &RotateThis::rotationSpeedX)
        .Field("rotationSpeedY", &RotateThis::rotationSpeedY)
        .Field("rotationSpeedZ", &RotateThis::rotationSpeedZ);
}

void RotateThis::OnFrame() { transform->Rotate(rotationVec * Time::GetDeltaTime()); }

ENGINE_DESCRIBE(LockRotation) { type.Field("parentTransform", &LockRotation::parentTransform).Field("offY", &LockRotation::offY); }

void LockRotation::OnFrame() {
    if (parentTransform) transform->SetRotation(Quaternion::Euler(0, offY - parentTransform->GetRotation().y, 0));
}

} // namespace Client

namespace Kestrom {

ENGINE_DESCRIBE(LookTarget) {}

} // namespace Kestrom

namespace lss {

ENGINE_DESCRIBE(Billboard) { type.Field("axis", &Billboard::axis).Field("cam", &Billboard::cam); }

void Billboard::Face(const Camera* camera) {
    Vector3 view = camera ? camera->transform->GetForward() : Vector3{-1, -1, -1};
    if (camera && axis == Axis::up) view.y = 0;
    // The view is reversed, so the front points back at the camera. With `up`, a view of (0.6,
    // -0.8, 0) is flattened to (0.6, 0, 0) and gives a forward of (-1, 0, 0).
    transform->SetForward(-view.Normalized());
}

void Billboard::OnLateFrame() { Face(cam ? cam.Get() : SrpEngine::Cameras::GetMainCamera()); }

} // namespace lss
