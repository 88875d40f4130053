/*
 * Turns and moves the camera while the left button is held. OnFrame takes the drag from the
 * pointer's last position, which it stores even without a button, then turns, then moves by
 * GetVelocity. The first touch stands in for the mouse, and a second one means forward, whatever
 * the keys say.
 */
#include "tools/scenes/FlyCamera.h"

#include "engine/platform/Time.h"
#include "engine/scene/Transform.h"
#include "tools/scenes/HeldKeys.h"

namespace SrpEngine::Analyze {

ENGINE_DESCRIBE(FlyCamera) {
    type.Field("mainSpeed", &FlyCamera::mainSpeed)
        .Field("shiftAdd", &FlyCamera::shiftAdd)
        .Field("maxShift", &FlyCamera::maxShift)
        .Field("camSens", &FlyCamera::camSens)
        .Field("lastMouse", &FlyCamera::lastMouse)
        .Field("totalRun", &FlyCamera::totalRun);
}

Vector2 FlyCamera::GetInputPosition() {
    if (Input::GetTouchCount() > 0) return Input::GetTouches()[0].position;
    const Vector3 mouse = Input::GetMousePosition();
    return {mouse.x, mouse.y};
}

Vector3 FlyCamera::GetBaseInput() {
    if (Input::GetTouchCount() > 1) return Vector3::forward;
    const Vector2 held = Client::HeldKeys::GetDirection();
    return {held.x, 0, held.y};
}

// With the default values the speed is 100 without Shift, and totalRun halves each frame down to
// 1. With Shift totalRun gains the frame's time, so the speed starts near 250 and reaches the
// limit of 1000 after about 3 seconds.
Vector3 FlyCamera::GetVelocity() {
    const Vector3 base = GetBaseInput();
    if (!Client::HeldKeys::Get(KeyCode::LeftShift)) {
        totalRun = std::clamp(totalRun * 0.5f, 1.0f, 1000.0f);
        return base * mainSpeed;
    }
    totalRun += Time::GetDeltaTime();
    const auto limited = [&](float axis) { return std::clamp(axis * totalRun * shiftAdd, -maxShift, maxShift); };
    return {limited(base.x), 0, limited(base.z)};
}

void FlyCamera::OnFrame() {
    const Vector2 position = GetInputPosition();
    // A new press has no drag, or the view would jump by the way from the pointer's last place.
    const Vector2 drag = Input::GetMouseButtonDown(0) ? Vector2::zero : position - lastMouse;
    lastMouse = position;
    if (!Input::GetMouseButton(0)) return;
    const Vector3 angles = transform->GetEulerAngles();
    transform->SetEulerAngles({angles.x - drag.y * camSens, angles.y + drag.x * camSens, 0});
    const float height = transform->GetPosition().y;
    transform->Translate(GetVelocity() * Time::GetDeltaTime());
    if (!Client::HeldKeys::Get(KeyCode::Space)) return;
    const Vector3 moved = transform->GetPosition();
    transform->SetPosition({moved.x, height, moved.z});
}

} // namespace SrpEngine::Analyze
