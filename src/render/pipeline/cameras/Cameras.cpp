/*
 * Keeps track of which camera has which role and of the size, position and view volume of the one
 * being drawn. SetCameras assigns the roles for a frame, then SetCurrentCamera takes over each
 * camera in turn and drops the shapes of the previous one. The getters for planes, corners, bounds
 * and matrix fill their cache when first asked. All of this is static state, shared by the whole
 * program.
 */
#include "render/pipeline/cameras/Cameras.h"

#include "engine/platform/Debug.h"
#include "render/pipeline/Lack.h"
#include "render/pipeline/cameras/CameraUtility.h"
#include "render/pipeline/settings/PipelineQualitySetting.h"
#include "render/pipeline/targets/RenderTextures.h"

#include <algorithm>

namespace SrpEngine {

CameraTag Cameras::GetCameraTag(const Camera* camera) {
    // Must come first, as the tag is read through the camera's scene object.
    if (!ObjectHeader::IsAlive(camera)) return CameraTag::Untagged;
    const std::string& tag = camera->sceneObject->tag;
    if (tag == "MainCamera") return CameraTag::MainCamera;
    if (tag == "UICamera") return CameraTag::UICamera;
    return tag == "UISceneCamera" ? CameraTag::UISceneCamera : CameraTag::Untagged;
}

Camera* Cameras::GetCameraInTag(CameraTag tag) {
    const auto all = Camera::AllCameras();
    const auto found = std::ranges::find(all, tag, &Cameras::GetCameraTag);
    return found == all.end() ? nullptr : *found;
}

// Returns the camera of the last picture, unless it is off now and another one has taken its place.
Camera* Cameras::GetMainCamera() {
    // Camera::Main() is asked only if the remembered camera is gone or off. If that finds none,
    // the remembered one is returned although it is off, or null if it is gone.
    Camera* next = mainCamera && mainCamera->IsActiveAndEnabled() ? nullptr : Camera::Main();
    return next ? next : mainCamera.Get();
}
// Unlike the main camera, a remembered UI camera is returned even while it is switched off.
Camera* Cameras::GetUICamera() { return uiCamera ? uiCamera.Get() : GetCameraInTag(CameraTag::UICamera); }
Camera* Cameras::GetUISceneCamera() { return uiSceneCamera ? uiSceneCamera.Get() : GetCameraInTag(CameraTag::UISceneCamera); }

Vector3 Cameras::GetCameraCullingPosition(const Camera& camera) {
    // While the override is on, the given camera does not matter.
    return cullingPosition.isOn ? cullingPosition.position : camera.transform->GetPosition();
}

// If several cameras have the same role, the last one counts.
void Cameras::SetCameras(std::span<Camera* const> cameras) {
    mainCamera = uiCamera = currentCamera = nullptr;
    // Until the first SetCurrentCamera of the frame the sizes are the defaults; the main camera's
    // sizes stay those of its last picture.
    width = defaultWidth, height = defaultHeight;
    activeCameraCount = static_cast<int>(cameras.size());
    int mainCameras = 0;
    for (Camera* camera : cameras) {
        const CameraTag tag = GetCameraTag(camera);
        mainCameras += tag == CameraTag::MainCamera;
        if (tag == CameraTag::MainCamera) mainCamera = camera;
        if (tag == CameraTag::UICamera) uiCamera = camera;
        if (tag == CameraTag::UISceneCamera) uiSceneCamera = camera;
    }
    static Lack single(&Debug::Log);
    single.Check(mainCameras > 1, "[Camers] SetCameras, 管线不支持多个MainCamera");
}

void Cameras::SetCurrentCamera(const PipelineContext& pipelineContext) {
    const Camera& camera = *pipelineContext.camera;
    const PipelineQualitySetting& quality = *pipelineContext.quality;
    // Both kinds of UI camera follow their own resolution setting, so the scene can be drawn
    // smaller without making the UI coarser.
    const bool isOfScreens = pipelineContext.IsUICamera() || pipelineContext.IsUISceneCamera();
    const RtDimensionSize size = isOfScreens ? quality.uiCameraResolution : quality.mainCameraResolution;
    const Rect pixels = camera.PixelRect();
    currentCamera = pipelineContext.camera;
    width = RenderTextures::Scale(size, Maths::ToInt(pixels.width));
    height = RenderTextures::Scale(size, Maths::ToInt(pixels.height));
    position = camera.transform->GetPosition();
    if (pipelineContext.IsMainCamera()) {
        constexpr float longestWay = 5, leastCosine = 0.8f;
        const Vector3 forward = camera.transform->GetForward();
        // Compares with the main camera's previous picture, so it must run before the next line
        // overwrites those values. A cosine of 0.8 is a turn of about 37 degrees: moving by 3 and
        // turning by 40 degrees counts as a jump, moving by exactly 5 without a turn does not.
        hasJumped = Maths::Distance(mainPosition, position) > longestWay || Maths::Dot(mainForward, forward) < leastCosine;
        mainWidth = width, mainHeight = height, mainPosition = position, mainForward = forward;
    }
    // Without this the getters below would go on returning the shapes of the previous camera.
    planes.reset(), corners.reset(), bounds.reset(), vpMatrix.reset();
}

// Needs a living current camera. The result stays as it was at the first question even if the
// camera moves while it is drawn, and the reference must not be kept beyond the next
// SetCurrentCamera, which destroys the cached value. The same holds for the three getters below.
const FrustumPlanes& Cameras::GetFrustumPlanes() {
    return planes ? *planes : planes.emplace(CameraUtility::GetFrustumPlanes(*currentCamera));
}
const std::array<Vector3, 8>& Cameras::GetFrustumCorners() {
    return corners ? *corners : corners.emplace(CameraUtility::GetFrustumCorners(*currentCamera));
}
const Bounds& Cameras::GetFrustumBounds() { return bounds ? *bounds : bounds.emplace(CameraUtility::GetFrustumBounds(*currentCamera)); }
const Matrix4x4& Cameras::GetVpMatrix() { return vpMatrix ? *vpMatrix : vpMatrix.emplace(currentCamera->GetCullingMatrix()); }

} // namespace SrpEngine
