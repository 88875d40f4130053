/*
 * Finds the weather root, works out how a camera looks at the world, and passes the main camera's
 * events on to fog, sky and light. The manager puts a QxWeatherCamera beside the main camera, and
 * that component calls back through the static instance before culling and before rendering.
 * Culling comes first: it chooses the base camera whose projection the render step then hands to
 * the shaders. While no manager is enabled, the camera component does nothing.
 */
#include "render/builtin/Weather.h"

#include "engine/graphics/Shader.h"
#include "engine/graphics/device/Device.h"
#include "engine/platform/Time.h"
#include "render/builtin/BuiltinSky.h"
#include "render/builtin/WeatherFog.h"

namespace Client {

ENGINE_DESCRIBE(QxWeather) { type.Field("CameraType", &QxWeather::CameraType); }
ENGINE_DESCRIBE(QxCommandBufferManager) { type.Field("DownsampleDepthMaterial", &QxCommandBufferManager::DownsampleDepthMaterial); }
ENGINE_DESCRIBE(QxWeatherCamera) {}

// If there are several, the first in the list of objects counts.
QxWeather* QxWeather::Instance() {
    static SrpEngine::Lack lack(&Debug::Log);
    const auto& all = StaticType().objects;
    lack.Check(all.empty(), "Object of type QxWeather is required, please ensure it is active in the VendrelPrefab");
    return all.empty() ? nullptr : static_cast<QxWeather*>(all.front());
}

// Fills the gaps first: the main camera for a missing one, then the root's CameraType for a
// missing mode. Auto then follows the camera, so an orthographic one gives OrthographicXY, while
// Unknown gives OrthographicXZ. Without any camera, Auto becomes Perspective and other modes, even
// Unknown, come back unchanged.
CameraMode QxWeather::ResolveCameraMode(std::optional<CameraMode> mode, const Camera* camera) {
    using enum CameraMode;
    if (!camera) camera = Camera::Main();
    if (!mode) {
        const QxWeather* root = Instance();
        mode = root ? root->CameraType : Auto;
    }
    if (!camera) return *mode == Auto ? Perspective : *mode;
    if (*mode == Auto) return camera->orthographic ? OrthographicXY : Perspective;
    return *mode == Unknown ? OrthographicXZ : *mode;
}

bool QxWeather::ShouldIgnoreCamera(const Behaviour* component, const Camera* camera) {
    return !camera || !Instance() || !component || !component->IsActiveAndEnabled();
}

// Written every frame, so a value that something else leaves in these globals lasts no longer than
// until the next call.
void QxWeather::OnFrame() {
    static const PropertyName shadow("_VendrelCloudGlobalShadow"), shadow2("_VendrelCloudGlobalShadow2");
    Shader::Globals().SetFloat(shadow, 1);
    Shader::Globals().SetFloat(shadow2, 1);
}

// Calls a method on each active and enabled object of a type. It goes by index and reads the size
// each round, because a called method may add objects and iterators would not survive that.
template <class T> static void TellAll(Camera& camera, void (T::*method)(Camera&)) {
    const auto& all = T::StaticType().objects;
    for (size_t i = 0; i < all.size(); ++i)
        if (T& one = static_cast<T&>(*all[i]); one.IsActiveAndEnabled()) (one.*method)(camera);
}

// Searches only while no component is known. One that already sits beside the main camera is
// reused, as a second would pass each event on twice.
void QxCommandBufferManager::OnFrame() {
    if (Camera* main = weatherCamera ? nullptr : Camera::Main()) {
        weatherCamera = main->GetComponent<QxWeatherCamera>();
        if (!weatherCamera) weatherCamera = main->sceneObject->AddComponent<QxWeatherCamera>();
    }
    if (DownsampleDepthMaterial) UpdateHalfDepth();
}

void QxCommandBufferManager::OnDisable() {
    // Another manager may have been enabled in the meantime and have taken the place, which must
    // then stay with it.
    if (instance == this) instance = nullptr;
    if (Camera* main = Camera::Main()) main->depthTextureMode = DepthTextureMode::None; // others that need it ask again
}

// Keeps the texture at half the screen size, rounded down but at least 1: a screen of 1921 by 1081
// gives 960 by 540. It is made anew only when that size changes, and the new texture must then be
// set for the shaders again.
void QxCommandBufferManager::UpdateHalfDepth() {
    const int width = std::max(Device::Screen().width / 2, 1), height = std::max(Device::Screen().height / 2, 1);
    if (halfDepth && halfDepth->width == width && halfDepth->height == height) return;
    halfDepth = New<RenderTexture>(RenderTextureDescriptor{.width = width, .height = height, .colorFormat = RenderTextureFormat::RFloat});
    halfDepth->name = "VendrelDepthTexture_2";
    // Filtering would mix near and far depths at an edge into one that belongs to no surface.
    halfDepth->filterMode = FilterMode::Point;
    halfDepth->wrapMode = TextureWrapMode::Clamp;
    Shader::Globals().SetTexture("_CameraDepthTextureHalf", halfDepth.Get());
}

void QxCommandBufferManager::CameraPreCull(Camera& camera) {
    // The stored frame is replaced in the same step as it is compared. With 6 stored, the first
    // camera of frame 7 becomes the base, and the next one finds 7 and leaves it. A base camera
    // that is gone is replaced even within the frame.
    if (std::exchange(baseFrame, Time::GetFrameCount()) != Time::GetFrameCount() || !baseCamera) baseCamera = &camera;
    TellAll(camera, &QxFullScreenFog::Record);
    TellAll(camera, &QxSkySphere::Follow);
}

// The view comes from the camera that is drawing but the projection from the base camera, so the
// two can stem from different cameras. The drawing camera stands in if there is no base camera.
void QxCommandBufferManager::CameraPreRender(Camera& camera) {
    static const PropertyName view("_VendrelInverseView"), projection("_VendrelInverseProj");
    camera.depthTextureMode = DepthTextureMode::Depth;
    const Matrix4x4 inverseView = camera.GetWorldToCameraMatrix().Inverse(),
                    inverseProjection = (baseCamera ? *baseCamera : camera).GetProjectionMatrix().Inverse();
    const Matrix4x4 views[] = {inverseView, inverseView}, projections[] = {inverseProjection, inverseProjection}; // one for each eye
    Shader::Globals().SetMatrixArray(view, views);
    Shader::Globals().SetMatrixArray(projection, projections);
    TellAll(camera, &QxLightManager::UpdateShaderVariables);
}

void QxWeatherCamera::OnBeforeCull() {
    auto* camera = GetComponent<Camera>();
    if (camera && QxCommandBufferManager::instance) QxCommandBufferManager::instance->CameraPreCull(*camera);
}

void QxWeatherCamera::OnBeforeRender() {
    auto* camera = GetComponent<Camera>();
    if (camera && QxCommandBufferManager::instance) QxCommandBufferManager::instance->CameraPreRender(*camera);
}

} // namespace Client
