#pragma once

#include "render/pipeline/PipelineContext.h"

namespace SrpEngine {

// Which cameras the frame draws, what each is for, and how large. Written by the pipeline, read by everybody; between frames the values of
// the last camera stay.
struct Cameras {
    static CameraTag GetCameraTag(const Camera* camera);
    static Camera* GetCameraInTag(CameraTag tag); // the first enabled one

    // Those of the frame, else any enabled one with the role.
    static Camera* GetMainCamera();
    static Camera* GetUICamera();
    static Camera* GetUISceneCamera();
    static Camera* GetCurrentCamera() { return currentCamera.Get(); }
    static int GetActiveCameraCount() { return activeCameraCount; }

    // Pixels that the camera really draws, which are fewer than those of its target where the quality says so. All textures of the
    // pipeline go by them.
    static int GetCameraWidth() { return width; }
    static int GetCamerHeight() { return height; }
    static int GetMainCameraWidth() { return mainWidth; }
    static int GetMainCamerHeight() { return mainHeight; }
    static Vector3 GetCameraPosition() { return position; }
    static Vector3 GetMainCameraPosition() { return mainPosition; }
    // Since its last picture, further than one can follow: what was found out about that one tells nothing of the one that it draws now.
    static bool HasMainCameraJumped() { return hasJumped; }

    // Who follows the player may say where distances for culling count from, and where attention lies.
    static void SetCameraCullingPosition(const Vector3& position, bool isOverride) { cullingPosition = {position, isOverride}; }
    static void SetCameraFocusPosition(const Vector3& position, bool isCameraFocus) { focusPosition = {position, isCameraFocus}; }
    static Vector3 GetCameraCullingPosition() { return cullingPosition.isOn ? cullingPosition.position : position; }
    static Vector3 GetCameraCullingPosition(const Camera& camera);
    static Vector3 GetCameraFocusPosition() { return focusPosition.isOn ? focusPosition.position : position; }

    // Of the current camera; worked out at most once for each.
    static const FrustumPlanes& GetFrustumPlanes();
    static const std::array<Vector3, 8>& GetFrustumCorners(); // along the camera's axes, see `CameraUtility`
    static const Bounds& GetFrustumBounds();
    static const Matrix4x4& GetVpMatrix(); // the same for the card and for the processor

    // By the pipeline: at the beginning of a frame, and of each camera.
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
