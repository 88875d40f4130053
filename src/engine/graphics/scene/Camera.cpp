/*
 * Holds a camera's settings and derives from them its target, its matrices and the way between
 * world and screen points. Aspect, view and projection are computed at each request unless a value
 * was set, and the point conversions and culling go through the same getters, so a set matrix
 * affects them too. Enabled cameras register in a list, which serves both the sorted listing and
 * the velocities.
 */
#include "engine/graphics/scene/Camera.h"

#include "engine/graphics/device/Device.h"
#include "engine/graphics/pipeline/CommandBuffer.h"
#include "engine/graphics/scene/Defaults.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Time.h"

#include <algorithm>

namespace Engine {

ENGINE_DESCRIBE(Camera) {
    type.Field("fieldOfView", &Camera::fieldOfView)
        .Field("nearClipPlane", &Camera::nearClipPlane)
        .Field("farClipPlane", &Camera::farClipPlane)
        .Field("orthographic", &Camera::orthographic)
        .Field("orthographicSize", &Camera::orthographicSize)
        .Field("depth", &Camera::depth)
        .Field("clearFlags", &Camera::clearFlags)
        .Field("backgroundColor", &Camera::backgroundColor)
        .Field("cullingMask", &Camera::cullingMask)
        .Field("rect", &Camera::rect)
        .Field("allowHDR", &Camera::allowHDR)
        .Field("depthTextureMode", &Camera::depthTextureMode)
        .Field("targetTexture", &Camera::targetTexture);
}

static std::vector<Camera*> enabledCameras; // in order of enabling

void Camera::OnEnable() { enabledCameras.push_back(this); }
void Camera::OnDisable() { std::erase(enabledCameras, this); }

// The sorted list is static and refilled by each call, including the one in `Main`, so a span is
// good only until the next call. The strict comparison never swaps cameras of equal depth, which
// keeps them in order of enabling.
std::span<Camera* const> Camera::AllCameras() {
    static std::vector<Camera*> sorted;
    sorted = enabledCameras;
    // By hand, as `stable_sort` allocates.
    for (size_t i = 1; i < sorted.size(); ++i)
        for (size_t k = i; k > 0 && sorted[k]->depth < sorted[k - 1]->depth; --k) std::swap(sorted[k], sorted[k - 1]);
    return sorted;
}

Camera* Camera::Main() {
    for (Camera* camera : AllCameras())
        if (camera->sceneObject->tag == "MainCamera") return camera;
    return nullptr;
}

// What it draws on.

void Camera::SetTargetTexture(RenderTexture* texture) {
    targetTexture = texture;
    // Buffers take precedence in `GetTarget`, so they have to go for the texture to have an
    // effect.
    colorBuffer = depthBuffer = nullptr;
}

// Leaves `targetTexture` as it is, so passing null for both returns to it.
void Camera::SetTargetBuffers(RenderTexture* color, RenderTexture* depth) {
    colorBuffer = color;
    depthBuffer = depth;
}

RenderTexture& Camera::GetTarget() const { return colorBuffer ? *colorBuffer : targetTexture ? *targetTexture : Device::Screen(); }
RenderTexture* Camera::GetDepthTarget() const { return depthBuffer.Get(); }

// The screen's own texture gets a new size only right before it is drawn, but everybody lays out by it earlier in that frame.
Rect Camera::PixelRect() const {
    const RenderTexture* texture = colorBuffer ? colorBuffer.Get() : targetTexture.Get();
    const Vector2 size = {static_cast<float>(texture ? texture->width : Screen::GetWidth()),
                          static_cast<float>(texture ? texture->height : Screen::GetHeight())};
    const auto corner = [&](const Vector2& point) {
        // Rounds the edges rather than the size, so that neighbours neither overlap nor leave a
        // gap. On a target 101 wide, a rect that ends at 0.5 and one that starts there both get
        // the same rounding of 50.5.
        return Vector2::Each([](float position, float end) { return Maths::Round(Maths::Clamp01(position) * end); }, point, size);
    };
    const Vector2 first = corner(rect.GetMin());
    return Rect::FromMinMax(first, Maths::Max(first, corner(rect.GetMax()))); // tweens may make it smaller than nothing
}

// Matrices.

float Camera::GetAspect() const {
    if (aspect) return *aspect;
    const Rect pixels = PixelRect();
    // A rect without height counts as square, which avoids a division by zero.
    return pixels.height > 0 ? pixels.width / pixels.height : 1;
}

Matrix4x4 Camera::GetWorldToCameraMatrix() const {
    if (viewMatrix) return *viewMatrix;
    const Matrix4x4 pose = Matrix4x4::TRS(transform->GetPosition(), transform->GetRotation(), Vector3::one);
    // The view looks along -z while the object looks along its z, hence the flip: a point 5 in
    // front gets z = -5. The pose leaves out the object's scale, which would otherwise distort the
    // picture.
    return Matrix4x4::Scale({1, 1, -1}) * pose.Inverse();
}

Matrix4x4 Camera::GetProjectionMatrix() const {
    if (projectionMatrix) return *projectionMatrix;
    const float width = orthographicSize * GetAspect();
    // At 0 or 180 degrees the tangent of half the angle is zero or has no finite value, so the
    // angle stays just inside.
    return orthographic ? Matrix4x4::Ortho(-width, width, -orthographicSize, orthographicSize, nearClipPlane, farClipPlane)
                        : Matrix4x4::Perspective(std::clamp(fieldOfView, 0.001f, 179.0f), GetAspect(), nearClipPlane, farClipPlane);
}

// Lengyel's method: the plane becomes the sum of the last two rows, which is the near one, scaled so that the far one still holds a corner.
Matrix4x4 Camera::CalculateObliqueMatrix(const Vector4& plane) const {
    Matrix4x4 matrix = GetProjectionMatrix();
    const auto sign = [](float value) { return static_cast<float>((value > 0) - (value < 0)); };
    const Vector4 corner = matrix.Inverse() * Vector4{sign(plane.x), sign(plane.y), 1, 1};
    // The corner has a clip z and w of 1. Its product with the scaled plane is 2, and taking away
    // the last row's share of 1 leaves a new z of 1, so it still lies on the far plane.
    const Vector4 row = plane * (2 / Maths::Dot(plane, corner)) - matrix.GetRow(3);
    matrix(2, 0) = row.x, matrix(2, 1) = row.y, matrix(2, 2) = row.z, matrix(2, 3) = row.w;
    return matrix;
}

// The buffers, the aspect and the two matrices are not among the described fields, so they are
// dropped one by one.
void Camera::Reset() {
    RestoreDefaults(*this);
    SetTargetBuffers(nullptr, nullptr);
    ResetAspect();
    ResetWorldToCameraMatrix();
    ResetProjectionMatrix();
}

void Camera::CopyFrom(const Camera& other) {
    // Copies the described fields except `enabled`, so this camera stays on or off as it was. What
    // is not described has to be copied by hand below; `cameraType`, `scene` and the command
    // buffers are left alone.
    for (const Field& field : StaticType().fields)
        if (field.name != "enabled") field.type->assign(field.In(this), field.In(&other));
    SetTargetBuffers(other.colorBuffer.Get(), other.depthBuffer.Get());
    aspect = other.aspect;
    viewMatrix = other.viewMatrix;
    projectionMatrix = other.projectionMatrix;
    transform->SetPositionAndRotation(other.transform->GetPosition(), other.transform->GetRotation());
}

// Points.

Vector3 Camera::View::ToViewport(const Vector3& point) const {
    const Vector3 seen = toCamera.MultiplyPoint3x4(point);
    const Vector4 clip = projection * Vector4{seen.x, seen.y, seen.z, 1};
    // In a perspective view, points level with the eye have a w of 0. The tiny substitute avoids
    // dividing by it.
    const float w = clip.w != 0 ? clip.w : 1e-6f;
    return {clip.x / w / 2 + 0.5f, clip.y / w / 2 + 0.5f, -seen.z};
}

Vector3 Camera::ViewportToWorldPoint(const Vector3& point) const {
    const Matrix4x4 p = GetProjectionMatrix();
    // The distance is given, so w is known before x and y are. With a plain perspective whose p(0,
    // 0) is 1, a point at 0.75 and distance 10 has w = 10 and right = 0.5 * 10 = 5, so x = 5.
    const float z = -point.z, w = p(3, 2) * z + p(3, 3);
    // The two rows of the projection, solved for x and y.
    const float right = (2 * point.x - 1) * w - p(0, 2) * z - p(0, 3), up = (2 * point.y - 1) * w - p(1, 2) * z - p(1, 3);
    const float determinant = p(0, 0) * p(1, 1) - p(0, 1) * p(1, 0);
    // Such a projection flattens x and y, so there is no single solution and the camera's own
    // position is returned.
    if (determinant == 0) return transform->GetPosition();
    const Vector3 seen = {(right * p(1, 1) - up * p(0, 1)) / determinant, (up * p(0, 0) - right * p(1, 0)) / determinant, z};
    return GetWorldToCameraMatrix().Inverse().MultiplyPoint3x4(seen);
}

Vector3 Camera::View::ToScreen(const Vector3& point) const {
    const Vector3 position = ToViewport(point);
    return {pixels.x + position.x * pixels.width, pixels.y + position.y * pixels.height, position.z};
}

Vector3 Camera::ScreenToWorldPoint(const Vector3& point) const {
    const Rect pixels = PixelRect();
    return ViewportToWorldPoint({(point.x - pixels.x) / pixels.width, (point.y - pixels.y) / pixels.height, point.z});
}

Ray Camera::ScreenPointToRay(const Vector3& point) const {
    // Two points on the same pixel give the direction for both kinds of projection: in perspective
    // the rays spread, in an orthographic view they are parallel.
    const Vector3 near = ScreenToWorldPoint({point.x, point.y, nearClipPlane}), far = ScreenToWorldPoint({point.x, point.y, farClipPlane});
    return {near, (far - near).Normalized()};
}

void Camera::CalculateFrustumCorners(const Rect& viewport, float z, std::array<Vector3, 4>& out) const {
    // Both are half sizes. With a field of view of 90 and z = 10 the height is 10, so y runs from
    // -10 to 10 over the whole viewport.
    const float height = orthographic ? orthographicSize : z * std::tan(fieldOfView * Maths::degreesToRadians / 2),
                width = height * GetAspect();
    const auto corner = [&](float x, float y) { return Vector3{(2 * x - 1) * width, (2 * y - 1) * height, z}; };
    out = {corner(viewport.x, viewport.y), corner(viewport.x, viewport.GetYMax()), corner(viewport.GetXMax(), viewport.GetYMax()),
           corner(viewport.GetXMax(), viewport.y)};
}

CullingParameters Camera::GetCullingParameters() {
    CullingParameters parameters{this, GetCullingMatrix()};
    // The planes are derived from the matrix only here, so whoever changes the matrix later has to
    // compute them again.
    parameters.planes = GeometryUtility::CalculateFrustumPlanes(parameters.cullingMatrix);
    parameters.cullingMask = cullingMask;
    parameters.isOrthographic = orthographic;
    parameters.shadowDistance = farClipPlane;
    return parameters;
}

void Camera::UpdateVelocities() {
    const float time = Time::GetDeltaTime();
    for (Camera* camera : enabledCameras) {
        const Vector3 position = camera->transform->GetPosition();
        // The first update has no earlier position, and a frame may take no time; both give zero.
        camera->velocity = camera->lastPosition && time > 0 ? (position - *camera->lastPosition) / time : Vector3::zero;
        camera->lastPosition = position;
    }
}

// Buffers.

void Camera::AddCommandBuffer(CameraEvent event, CommandBuffer& buffer) { buffers[static_cast<size_t>(event)].push_back(&buffer); }

void Camera::RemoveCommandBuffer(CameraEvent event, CommandBuffer& buffer) {
    // A buffer that was added several times for this event loses all its entries.
    std::erase_if(buffers[static_cast<size_t>(event)], [&](const Ref<CommandBuffer>& one) { return one.Address() == &buffer; });
}

} // namespace Engine
