#pragma once

#include "engine/graphics/scene/Frustum.h"
#include "engine/scene/Transform.h"

#include <optional>

namespace Engine {

class RenderTexture;
class Camera;
class CommandBuffer;
class Shader;
class ViewChoices;

enum class CameraClearFlags { Skybox = 1, SolidColor = 2, Color = SolidColor, Depth = 3, Nothing = 4 };
ENGINE_ENUM(CameraClearFlags, Skybox, SolidColor, Color, Depth, Nothing)

enum class CameraType { Game = 1 };
ENGINE_ENUM(CameraType, Game)

enum class DepthTextureMode { None = 0, Depth = 1 };
ENGINE_ENUM(DepthTextureMode, None, Depth)

// When a camera runs its command buffers. Only `BuiltinPipeline` does so.
enum class CameraEvent { BeforeTransparent = 0, BeforeImageEffects = 1 };

// What a cull looks for. Callers may change it, but only a cull with the camera's own view marks renderers as visible.
struct CullingParameters {
    enum Options { Occlusion = 1, Stereo = 2, ShadowCasters = 4, Lights = 8 }; // the first two have no effect

    Camera* camera = nullptr;
    Matrix4x4 cullingMatrix;
    FrustumPlanes planes;
    int cullingMask = -1;
    bool isOwnView = true; // the camera's, not that of a mirror, say
    bool isOrthographic = false;
    float shadowDistance = 0;
    int options = ShadowCasters | Lights;
    const ViewChoices* choices = nullptr; // what is drawn with less detail, or not at all; must stay until the camera is done

    // Whatever is drawn or lit by the results asks this. `onlyCamera` is the one that sees the thing; null: all do.
    bool Shows(int layer, const Camera* onlyCamera = nullptr) const {
        return cullingMask & LayerMask::Bit(layer) && (!onlyCamera || onlyCamera == camera);
    }
    // Those whose lights count: a sky alone has the sun of the world.
    int GetLitLayers() const { return cullingMask ? cullingMask : LayerMask::Bit(0); }
};

// Looks along its object's z.
class Camera : public Behaviour {
    ENGINE_TYPE(Camera, Behaviour)

public:
    float fieldOfView = 60; // from top to bottom, degrees
    float nearClipPlane = 0.3f, farClipPlane = 1000;
    bool orthographic = false;
    float orthographicSize = 5; // half the height
    float depth = 0;            // lower ones draw first
    CameraClearFlags clearFlags = CameraClearFlags::Skybox;
    Color backgroundColor = Color::black;
    int cullingMask = -1;
    bool ClearsColor() const { return clearFlags == CameraClearFlags::Skybox || clearFlags == CameraClearFlags::SolidColor; }
    Rect rect = {0, 0, 1, 1}; // the part of the target that it draws on
    bool allowHDR = true;
    DepthTextureMode depthTextureMode = DepthTextureMode::None;
    CameraType cameraType = CameraType::Game; // kept, as is the scene
    Scene scene;

    // Without a texture the target is the screen. Buffers override both until a texture is set.
    RenderTexture* GetTargetTexture() const { return targetTexture.Get(); }
    void SetTargetTexture(RenderTexture* texture);
    void SetTargetBuffers(RenderTexture* color, RenderTexture* depth);
    RenderTexture& GetTarget() const;
    RenderTexture* GetDepthTarget() const; // null: the target's own
    Rect PixelRect() const;                // whole pixels of the target

    // Computed until set, and again after a reset.
    float GetAspect() const;
    void SetAspect(float width) { aspect = width; }
    void ResetAspect() { aspect.reset(); }
    Matrix4x4 GetWorldToCameraMatrix() const;
    void SetWorldToCameraMatrix(const Matrix4x4& matrix) { viewMatrix = matrix; }
    void ResetWorldToCameraMatrix() { viewMatrix.reset(); }
    Matrix4x4 GetProjectionMatrix() const;
    void SetProjectionMatrix(const Matrix4x4& matrix) { projectionMatrix = matrix; }
    void ResetProjectionMatrix() { projectionMatrix.reset(); }
    Matrix4x4 GetCullingMatrix() const { return GetProjectionMatrix() * GetWorldToCameraMatrix(); }
    Matrix4x4 CalculateObliqueMatrix(const Vector4& plane) const; // the near plane lies on this one, given as the view matrix sees it
    void Reset();                                                 // all to their defaults
    void CopyFrom(const Camera& other);

    // In pixels from the lower left corner, or from 0 to 1. z is the distance along the view, negative behind the camera.
    Vector3 WorldToScreenPoint(const Vector3& point) const { return GetView().ToScreen(point); }
    Vector3 WorldToViewportPoint(const Vector3& point) const { return GetView().ToViewport(point); }
    // For many points, while the camera stays as it is.
    struct View {
        Matrix4x4 toCamera, projection;
        Rect pixels;

        Vector3 ToScreen(const Vector3& point) const;
        Vector3 ToViewport(const Vector3& point) const;
    };
    View GetView() const { return {GetWorldToCameraMatrix(), GetProjectionMatrix(), PixelRect()}; }
    Vector3 ScreenToWorldPoint(const Vector3& point) const;
    Vector3 ViewportToWorldPoint(const Vector3& point) const;
    Ray ScreenPointToRay(const Vector3& point) const; // from the near plane
    // Lower left, upper left, upper right, lower right at that distance, along the camera's axes, z forward.
    void CalculateFrustumCorners(const Rect& viewport, float z, std::array<Vector3, 4>& out) const;

    Vector3 GetVelocity() const { return velocity; } // of the last frame
    CullingParameters GetCullingParameters();

    void Render(); // now, enabled or not
    // Draws everything that has a pass with the tag, but with the first pass of this shader. Works only without a pipeline.
    void RenderWithShader(Shader& shader, std::string_view tag);

    static std::span<Camera* const> AllCameras(); // enabled ones on active objects, by depth, then in order of enabling
    static Camera* Main();                        // the first one with the tag "MainCamera"
    static inline Camera* current = nullptr;      // that draws, without a pipeline
    int lastDrawn = 0;                            // the frame in which it drew last

    // Without a pipeline: buffers that run in every frame, in the order of adding.
    void AddCommandBuffer(CameraEvent event, CommandBuffer& buffer);
    void RemoveCommandBuffer(CameraEvent event, CommandBuffer& buffer);
    std::span<const Ref<CommandBuffer>> GetCommandBuffers(CameraEvent event) const { return buffers[static_cast<size_t>(event)]; }

    static void UpdateVelocities(); // once a frame

private:
    friend class BuiltinPipeline;
    Ref<RenderTexture> targetTexture, colorBuffer, depthBuffer;
    std::optional<float> aspect;
    std::optional<Matrix4x4> viewMatrix, projectionMatrix;
    std::array<std::vector<Ref<CommandBuffer>>, 2> buffers;
    std::optional<Vector3> lastPosition;
    Vector3 velocity;

    void OnEnable() override;
    void OnDisable() override;
};

} // namespace Engine
