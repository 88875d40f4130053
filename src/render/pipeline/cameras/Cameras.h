#pragma once

#include "render/pipeline/PipelineContext.h"

namespace SrpEngine {

// The cameras of this frame, their roles and sizes. Only the pipeline writes them.
// Between frames the values of the last camera stay.
struct Cameras {
    static CameraTag GetCameraTag(const Camera* camera);
    static Camera* GetCameraInTag(CameraTag tag); // the first enabled one

    // Return the frame's camera with this role, else any enabled one.
    static Camera* GetMainCamera();
    static Camera* GetUICamera();
    static Camera* GetUISceneCamera();
    static Camera* GetCurrentCamera() { return currentCamera.Get(); }
    static int GetActiveCameraCount() { return activeCameraCount; }

    // The pixels that the camera really draws: fewer than its target has if the quality says so.
    // All textures of the pipeline have sizes relative to these.
    static int GetCameraWidth() { return width; }
    static int GetCamerHeight() { return height; }
    static int GetMainCameraWidth() { return mainWidth; }
    static int GetMainCamerHeight() { return mainHeight; }
    static Vector3 GetCameraPosition() { return position; }
    static Vector3 GetMainCameraPosition() { return mainPosition; }
    // True if it has moved or turned so far since its last picture that culling results from that picture are worthless.
    static bool HasMainCameraJumped() { return hasJumped; }

    // The code that follows the player may set the place from which distances for culling count, and the place that matters most.
    static void SetCameraCullingPosition(const Vector3& position, bool isOverride) { cullingPosition = {position, isOverride}; }
    static void SetCameraFocusPosition(const Vector3& position, bool isCameraFocus) { focusPosition = {position, isCameraFocus}; }
    static Vector3 GetCameraCullingPosition() { return cullingPosition.isOn ? cullingPosition.position : position; }
    static Vector3 GetCameraCullingPosition(const Camera& camera);
    static Vector3 GetCameraFocusPosition() { return focusPosition.isOn ? focusPosition.position : position; }

    // These are for the current camera, and worked out at most once for each.
    static const FrustumPlanes& GetFrustumPlanes();
    static const std::array<Vector3, 8>& GetFrustumCorners(); // along the camera's axes, see `CameraUtility`
    static const Bounds& GetFrustumBounds();
    static const Matrix4x4& GetVpMatrix(); // the same for the card and for the processor

    // Called by the pipeline at the beginning of a frame and of each camera.
    static void SetCameras(std::span<Camera* const> cameras);
    static void SetCurrentCamera(const PipelineContext& pipelineContext);

private:
    static constexpr int defaultWidth = 1334, defaultHeight = 768; // before any camera has begun
    struct Override {
        Vector3 position;
        bool isOn;
    };

    static inline WeakRef<Camera> mainCamera, uiCamera, uiSceneCamera, currentCamera;
    static inline int activeCameraCount = 0;
    static inline int width = defaultWidth, height = defaultHeight, mainWidth = defaultWidth, mainHeight = defaultHeight;
    static inline Vector3 position, mainPosition, mainForward;
    static inline bool hasJumped = false;
    static inline Override cullingPosition{}, focusPosition{};
    static inline std::optional<FrustumPlanes> planes;
    static inline std::optional<std::array<Vector3, 8>> corners;
    static inline std::optional<Bounds> bounds;
    static inline std::optional<Matrix4x4> vpMatrix;
};

} // namespace SrpEngine
