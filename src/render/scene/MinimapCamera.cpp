/*
 * Converts between world places and map places with numbers taken once from the orthographic
 * camera in OnCreate. The two conversions undo each other in x and z, so a change to the order of
 * scaling and turning in one needs its mirror in the other.
 */
#include "render/scene/MinimapCamera.h"

#include "engine/graphics/scene/Camera.h"
#include "engine/platform/Debug.h"

namespace Kestrom {

ENGINE_DESCRIBE(MinimapCamera) {
    type.Field("mapTexture", &MinimapCamera::mapTexture)
        .Field("mapTextureWidth", &MinimapCamera::mapTextureWidth)
        .Field("mapTextureHeight", &MinimapCamera::mapTextureHeight)
        .Field("snapEulerAnglesY", &MinimapCamera::snapEulerAnglesY);
}

void MinimapCamera::OnCreate() {
    Debug::Assert(!instance, "there is a minimap camera already", this);
    instance = this;
    auto* camera = GetComponent<Camera>();
    Debug::Assert(camera && camera->orthographic, "a minimap needs an orthographic camera beside it", this);
    if (!camera) return;
    camera->SetEnabled(false);
    cameraOrthSize = camera->orthographicSize;
    // Height over width: a picture of 1024 by 512 gives 0.5, so x spans half as many units per
    // picture width.
    cameraOrthRadio = static_cast<float>(mapTextureHeight) / static_cast<float>(mapTextureWidth);
    const Vector3 middle = transform->GetPosition();
    cameraOrigin = {middle.x - cameraOrthSize, middle.z - cameraOrthSize};
    // Brings a negative yaw into 0 to 360: -90 becomes 270.
    if (snapEulerAnglesY == 0) snapEulerAnglesY = std::fmod(transform->GetEulerAngles().y + 360, 360.0f);
}

void MinimapCamera::OnDestroy() {
    // A newer one may have taken the place already and must keep it.
    if (instance == this) instance = nullptr;
}

Vector2 MinimapCamera::TransformWorldToUV(const Vector3& position) const {
    const float side = 2 * cameraOrthSize;
    // With size 50 and the camera at x 100 the corner is 50, so x 125 gives 75 / 100 - 0.5 = 0.25.
    const Vector3 place = {(position.x - cameraOrigin.x) / side - 0.5f, position.y, (position.z - cameraOrigin.y) / side - 0.5f};
    const Vector3 turned = Quaternion::AngleAxis(-snapEulerAnglesY, Vector3::up) * place;
    return {turned.x * cameraOrthRadio, turned.z};
}

Vector3 MinimapCamera::TransformUVToWorld(const Vector2& uv) const {
    const Vector3 place = Quaternion::AngleAxis(snapEulerAnglesY, Vector3::up) * Vector3{uv.x / cameraOrthRadio, 0, uv.y};
    const float side = 2 * cameraOrthSize;
    return {cameraOrigin.x + side * (place.x + 0.5f), place.y, cameraOrigin.y + side * (place.z + 0.5f)};
}

} // namespace Kestrom
