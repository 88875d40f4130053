#pragma once

#include "core/LateTurn.h"
#include "engine/audio/AudioSource.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/object/Actions.h"
#include "engine/scene/AfterCopy.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/tween/Tween.h"

namespace Client {

// Follows its target from behind, at a distance and at angles that players change by dragging and pinching. Nearer than the smallest
// distance it closes up on the target's face. Walls and ground push it forward. It moves the object on which it sits; the camera is there
// or below. Degrees, seconds of game time.
class CameraFollow final : public ScriptBehaviour {
    ENGINE_TYPE(CameraFollow, ScriptBehaviour)

public:
    static constexpr int lateTurn = LateTurn::Cameras;

    bool AllowRotation = true;      // by dragging,
    bool AllowXRotation = true;     // up and down
    bool AllowYRotation = true;     // and around; also by itself
    bool AllowAutoPinch = true;     // dragging beyond the lowest pitch closes up
    bool AllowZoom = true;          // by pinching
    Vector2 OriginAngle = {45, 10}; // pitch and yaw at first, as all pairs of angles
    Vector2 RotationSensitivity = {5, 5};
    float RotationSmoothing = 20, FovSmoothing = 10, ZoomSmoothing = 10; // the share of the way that it makes in a second
    float ScaleDistance = 0.1f, ScaleFieldOfView = 30, ScalePitch = 20, ScaleOffset = 0.2f; // all the way closed up
    float AutoRotateRate = 2;
    float SphereCastRadius = 1; // it keeps that far from walls
    bool useCameraCollider = true;

    // The limits that hold now. `ResetParameters` brings the authored ones back.
    float MinDistance = 0, MaxDistance = 0, MinPitchAngle = 0, MaxPitchAngle = 0;
    Vector3 TargetOffset; // as seen from the target

    bool StopCameraUpdate = false;    // somebody else moves the camera
    bool AutoRotation = false;        // it turns behind the target when nobody drags
    Ref<AudioListener> audioListener; // hears what is heard at the target

    static CameraFollow* Bind(SceneObject& sceneObject); // the one on it, added if need be
    static Camera* FindCamera();                         // null if there is none
    // Distances for culling and detail are measured from this point instead of the camera.
    static void SetCameraCullingPosition(float x, float y, float z, bool isOverride);

    Transform* GetTarget() const { return target.Get(); }
    void SetTarget(Transform* next);
    float GetDistance() const { return distance; }
    void SetDistance(float value);
    void SetDistanceChangeCallback(const Sys::Action<>& callback) { onDistanceChange = callback; }
    float GetFovRatio() const { return fovRatio; } // how far it closes up on the face, 0 to 1
    void SetFovRatio(float ratio);
    void SetAllowFov(bool isAllow);
    float GetFieldOfView() const { return fieldOfView; }
    void SetFieldOfView(float degrees); // 0: as authored
    Ref<Tweening::Tweener> DOFieldOfView(float endValue, float duration);
    float GetTouchGroundDis() const { return touchGroundDis; } // restored before the camera rises from the ground; 0: none
    void SetTouchGroundDis(float value) { touchGroundDis = std::min(value, MaxDistance); }

    void Swipe(float x, float y); // pixels
    void Pinch(float delta);      // apart = closer
    void ChangeAngle(const Vector2& newAngle);
    Vector2 GetAngle() const { return angle; }
    void ClampRotationAndDistance(); // to the authored limits

    void MoveToTarget(); // at once, not gliding
    void SyncImmediate() { MoveToTarget(); }
    void SyncRotation() { oldAngle = angle; }
    void SyncFieldOfView();
    void UpdatePosition(); // one more step
    void ResetParameters();

    // The point that the camera looks at. This component owns its object.
    void CreateFocalPoint(SceneObject* sceneObject = nullptr);
    void ClearFocalPoint() { focusPoint = nullptr; } // then it stands still
    Vector3 GetFocusPosition();

    // Scripts control the camera with these while `StopCameraUpdate` is set. Afterwards it glides back.
    void DirectControl(float cameraDistance, float pitch, float yaw, float fov);
    void GetOldParameters(float& cameraDistance, float& pitch, float& yaw, float& fov); // as it is now
    void SetOldParametersAsCurrent();

private:
    // Authored.
    Ref<Transform> target;
    float minDistance = 3, maxDistance = 18, minPitchAngle = -20, maxPitchAngle = 60;
    Vector3 targetOffset = {0, -1, 0};
    float minDistanceOffset = 1, maxDistanceOffset = 0;                    // how far above the focus it looks, by distance
    float focusBiasLeap = 5, maxFocusBias = 2, focusBiasToDistance = 0.2f; // how the view lags behind the focus

    // The wanted values, and those shown on the way there.
    Vector2 angle, oldAngle;
    float distance = 15, oldDistance = 0, colliderDistance = 0;
    float fovRatio = 0, oldFovRatio = 0;
    float fieldOfView = 60, authoredFieldOfView = 60;
    Vector3 lastFocusPos;

    Ref<Camera> camera;
    std::optional<Vector3> cameraPlace; // to which it goes back when this is enabled again
    Ref<Transform> focusPoint;
    Sys::Action<> onDistanceChange;
    bool allowFov = true;
    float touchGroundDis = 0;
    double lastSwipe = 0, nextShadows = 0;
    bool hasFineShadows = true;

    void TakeOver(const CameraFollow& source, const Copies& copies);
    Camera* GetCamera();
    Transform* GetFocusPoint();
    float GetBaseFieldOfView() const { return fieldOfView > 0 ? fieldOfView : authoredFieldOfView; }
    float CloseUp(float usual, float closest) const { return Maths::Lerp(usual, closest, oldFovRatio); }
    Vector3 GetFocusLift(float atDistance) const;
    void TakeLimits();
    bool BecomesPinch(float y);
    void SetFocusPoint();
    void UpdateCacheTransform();
    void SetCameraPosition(float nowDistance, const Quaternion& nowRotation, bool useSphereCast);
    float FixDistanceBySpherecast(const Ray& back, float nowDistance);
    void TurnByItself();
    void AutoRotateYToAngle(float targetY);
    void FitShadows();

    void OnCreate() override;
    void OnEnable() override;
    void OnStart() override;
    void OnLateFrame() override;
    void OnDisable() override;
    void OnDestroy() override;
};

} // namespace Client
