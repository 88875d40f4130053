#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/graphics/scene/CameraBehaviour.h"
#include "render/pipeline/Lack.h"

// Fog, sun and sky for the pictures of the main camera. They only work without a pipeline asset.

namespace Client {

enum class CameraMode { Auto = 0, Perspective = 1, OrthographicXY = 2, OrthographicXZ = 3, Unknown = 4 };
ENGINE_ENUM(CameraMode, Auto, Perspective, OrthographicXY, OrthographicXZ, Unknown)

// The other components need it in the scene. It says how cameras look at the world.
class QxWeather final : public ScriptBehaviour {
    ENGINE_TYPE(QxWeather, ScriptBehaviour)

public:
    CameraMode CameraType = CameraMode::Auto;

    static QxWeather* Instance(); // null if there is none, which is logged once
    // Returns how a camera looks at the world: the main camera if `camera` is null.
    static CameraMode ResolveCameraMode(std::optional<CameraMode> mode, const Camera* camera);
    static bool ShouldIgnoreCamera(const Behaviour* component, const Camera* camera);

private:
    void OnFrame() override;
};

// Notifies the other components when the main camera draws.
class QxCommandBufferManager final : public ScriptBehaviour {
    ENGINE_TYPE(QxCommandBufferManager, ScriptBehaviour)

public:
    Ref<Material> DownsampleDepthMaterial; // with one there is a texture for depth in half the size

    static inline WeakRef<QxCommandBufferManager> instance; // while it is on

    void CameraPreCull(Camera& camera);
    void CameraPreRender(Camera& camera);
    Camera* GetBaseCamera() const { return baseCamera.Get(); } // the first one of this frame

private:
    Ref<Component> weatherCamera;
    WeakRef<Camera> baseCamera;
    int baseFrame = -1;
    Ref<RenderTexture> halfDepth;

    void UpdateHalfDepth();
    void OnEnable() override { instance = this; }
    void OnFrame() override;
    void OnDisable() override;
};

// The manager puts it beside the main camera.
class QxWeatherCamera final : public CameraBehaviour {
    ENGINE_TYPE(QxWeatherCamera, CameraBehaviour)

    void OnBeforeCull() override;
    void OnBeforeRender() override;
};

} // namespace Client
