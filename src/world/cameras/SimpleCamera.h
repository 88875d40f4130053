#pragma once

#include "core/LateTurn.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/scene/Transform.h"

#include <algorithm>

namespace Client {

// Turns round its target as players drag and pinch, for screens like the wardrobe.
class SimpleCamera final : public ScriptBehaviour {
    ENGINE_TYPE(SimpleCamera, ScriptBehaviour)

public:
    static constexpr int lateTurn = LateTurn::Cameras;

    float MinDistance = 1, MaxDistance = 20;
    Ref<Transform> Target;
    Vector3 TargetOffset;          // in the world
    Vector2 Angle;                 // pitch and yaw, to which it glides
    bool StopCameraUpdate = false; // somebody else moves the camera; drags count nevertheless

    void MoveToTarget(); // at once, not gliding
    void ChangeAngle(const Vector2& newAngle);
    void OnDrag(float x, float y); // pixels
    void Pinch(float delta);       // apart = closer

private:
    float minAngle = -5, maxAngle = 60;                                         // of the pitch
    float angleXSpeed = 0.5f, angleYSpeed = 0.5f;                               // degrees a pixel
    float rotationSensitivity = 4, distanceSensitivity = 2, targetBiasLeap = 5; // the share of the way that it makes in a second
    float maxTargetBias = 2, targetBias = 0.2f; // how far the view lags behind the target: at most, and by distance
    float distance = 10, oldDistance = 0;
    Vector2 oldAngle;
    Vector3 lastFocusPos;
    float touchGroundDis = 0; // restored before the camera rises from the lowest pitch; 0: none

    float ClampPitch(float degrees) const { return std::clamp(degrees, minAngle, std::max(minAngle, maxAngle)); }
    void SetCameraPosition();

    void OnCreate() override;
    void OnStart() override;
    void OnLateFrame() override;
    void OnDestroy() override;
};

} // namespace Client
