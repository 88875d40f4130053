/*
 * Holds a camera at a distance, pitch and yaw around a focus point placed by the target. Swipe,
 * Pinch and the setters write the wanted `distance`, `angle` and `fovRatio`; in the late frame
 * UpdatePosition eases `oldDistance`, `oldAngle` and `oldFovRatio` towards them and places the
 * transform. `fovRatio` runs from 0 to 1 and is a close-up, which pinching enters once the
 * distance is at its minimum. MoveToTarget skips the easing. DirectControl sets the eased values
 * itself while StopCameraUpdate holds the late frame back.
 */
#include "world/cameras/CameraFollow.h"

#include "core/scene/GameLayers.h"
#include "engine/object/maths/LayerMask.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Debug.h"
#include "engine/scene/Accepts.h"
#include "engine/tween/Property.h"
#include "render/pipeline/cameras/Cameras.h"
#include "render/quality/QualityConfig.h"
#include "world/cameras/Orbit.h"
#include "world/navigation/Ground.h"

namespace Client {

ENGINE_DESCRIBE(CameraFollow) {
    type.Field("target", &CameraFollow::target)
        .Field("audioListener", &CameraFollow::audioListener)
        .Field("maxDistanceOffset", &CameraFollow::maxDistanceOffset)
        .Field("minDistanceOffset", &CameraFollow::minDistanceOffset)
        .Field("targetOffset", &CameraFollow::targetOffset)
        .Field("minPitchAngle", &CameraFollow::minPitchAngle)
        .Field("maxPitchAngle", &CameraFollow::maxPitchAngle)
        .Field("maxDistance", &CameraFollow::maxDistance)
        .Field("minDistance", &CameraFollow::minDistance)
        .Field("focusBiasLeap", &CameraFollow::focusBiasLeap)
        .Field("maxFocusBias", &CameraFollow::maxFocusBias)
        .Field("focusBiasToDistance", &CameraFollow::focusBiasToDistance)
        .Field("AllowRotation", &CameraFollow::AllowRotation)
        .Field("AllowXRotation", &CameraFollow::AllowXRotation)
        .Field("AllowYRotation", &CameraFollow::AllowYRotation)
        .Field("AllowAutoPinch", &CameraFollow::AllowAutoPinch)
        .Field("OriginAngle", &CameraFollow::OriginAngle)
        .Field("RotationSensitivity", &CameraFollow::RotationSensitivity)
        .Field("RotationSmoothing", &CameraFollow::RotationSmoothing)
        .Field("FovSmoothing", &CameraFollow::FovSmoothing)
        .Field("AllowZoom", &CameraFollow::AllowZoom)
        .Field("ZoomSmoothing", &CameraFollow::ZoomSmoothing)
        .Field("ScaleDistance", &CameraFollow::ScaleDistance)
        .Field("ScaleFieldOfView", &CameraFollow::ScaleFieldOfView)
        .Field("ScalePitch", &CameraFollow::ScalePitch)
        .Field("ScaleOffset", &CameraFollow::ScaleOffset)
        .Field("AutoRotateRate", &CameraFollow::AutoRotateRate)
        .Field("SphereCastRadius", &CameraFollow::SphereCastRadius);
    AfterCopy<CameraFollow, &CameraFollow::TakeOver>();
}

// The first one may have put its camera elsewhere, or closed up.
void CameraFollow::TakeOver(const CameraFollow& source, const Copies& copies) {
    cameraPlace = source.cameraPlace;
    if (Camera* own = copies.Of(source.camera)) own->fieldOfView = source.authoredFieldOfView;
}

static constexpr Vector3 freeCameraLocalPosition = {0, 0, -3}; // while nobody follows

static Vector3 Flat(const Vector3& way) { return Vector3{way.x, 0, way.z}.Normalized(); }

CameraFollow* CameraFollow::Bind(SceneObject& sceneObject) { return sceneObject.GetOrAddComponent<CameraFollow>(); }

Camera* CameraFollow::FindCamera() {
    const auto all = FindObjectsOfType<CameraFollow>();
    return all.empty() ? nullptr : all[0]->GetComponentInChildren<Camera>(true);
}

void CameraFollow::SetCameraCullingPosition(float x, float y, float z, bool isOverride) {
    SrpEngine::Cameras::SetCameraFocusPosition({x, y, z}, isOverride);
    SrpEngine::Cameras::SetCameraCullingPosition({x, y, z}, isOverride);
}

void CameraFollow::SetTarget(Transform* next) {
    if (target == next) return;
    target = next;
    MoveToTarget();
}

void CameraFollow::SetDistance(float value) {
    if (!Accepts(*transform, value * value)) return;
    // The new distance is stored before the callback runs, and setting the same one again doesn't
    // call it.
    if (std::exchange(distance, value) != value && onDistanceChange) onDistanceChange();
}

void CameraFollow::SetFovRatio(float ratio) {
    if (Accepts(*transform, ratio * ratio)) fovRatio = ratio;
}

void CameraFollow::SetAllowFov(bool isAllow) {
    // Clears just the wanted ratio, so the picture eases out of the close-up.
    if (std::exchange(allowFov, isAllow) != isAllow && !isAllow) fovRatio = 0;
}

void CameraFollow::SetFieldOfView(float degrees) {
    if (std::exchange(fieldOfView, degrees) != degrees) SyncFieldOfView();
}

Ref<Tweening::Tweener> CameraFollow::DOFieldOfView(float endValue, float duration) {
    return Tweening::TweenProperty<&CameraFollow::GetBaseFieldOfView, &CameraFollow::SetFieldOfView>(*this, endValue, duration);
}

// Dragging on at the lowest pitch works as a pinch and brings the camera closer. Dragging back first restores the old distance.
bool CameraFollow::BecomesPinch(float y) {
    // Dragging back stays a pinch while the picture is closed up or the distance is below the one
    // noted on reaching the lowest pitch.
    if (y <= 0) return fovRatio > 0 || (touchGroundDis > 0 && distance < touchGroundDis);
    if (angle.x > MinPitchAngle) return false;
    // Noted once, at the first such drag; later ones would store a distance that is already
    // shortened.
    if (touchGroundDis <= 0) SetTouchGroundDis(distance);
    return true;
}

void CameraFollow::Swipe(float x, float y) {
    if (!AllowRotation || StopCameraUpdate || !Accepts(*transform, x * x + y * y)) return;
    // Pitch reacts to drags that are steeper than they are wide: (2, 3) counts, (3, 2) doesn't.
    // Testing x for 0 first avoids the division.
    if (AllowXRotation && (x == 0 || std::abs(y / x) > 1)) {
        if (BecomesPinch(y) && AllowAutoPinch)
            Pinch(2 * y);
        else
            angle.x = std::clamp(angle.x - 0.1f * RotationSensitivity.x * y, MinPitchAngle, std::max(MinPitchAngle, MaxPitchAngle));
    }
    if (x == 0) return;
    // Holds TurnByItself off. A purely vertical drag has returned above and doesn't count.
    lastSwipe = Time::Game();
    if (AllowYRotation) angle.y += 0.1f * RotationSensitivity.y * x;
}

void CameraFollow::Pinch(float delta) {
    if (!AllowZoom || StopCameraUpdate || !Accepts(*transform, delta * delta)) return;
    // Zooming in uses up the distance first and then the close-up; zooming out leaves the close-up
    // first and then adds distance. A delta of 10 changes the distance by 0.3.
    if (delta > 0 ? distance > MinDistance : fovRatio <= 0) {
        float next = std::clamp(distance - 0.03f * delta, MinDistance, std::max(MinDistance, MaxDistance));
        // On the way out the zoom stops once at the noted distance and forgets it: with 8 noted, a
        // step to 8.5 ends at 8, and the next one goes on freely.
        if (touchGroundDis > 0 && next >= touchGroundDis) next = std::exchange(touchGroundDis, 0.0f);
        // The eased distance is set as well, so that a pinch acts without delay.
        oldDistance = next;
        SetDistance(next);
    } else if (allowFov || (delta < 0 && fovRatio > 0)) {
        constexpr float fieldOfViewSensitivity = 0.1f;
        // A delta of 20 changes the ratio by 0.1, so 200 in sum leads from none to a full
        // close-up.
        oldFovRatio = fovRatio = Maths::Clamp01(fovRatio + fieldOfViewSensitivity * delta * 0.05f);
        SyncFieldOfView();
    }
}

void CameraFollow::ChangeAngle(const Vector2& newAngle) {
    if (!Accepts(*transform, newAngle.SqrMagnitude())) return;
    // std::clamp requires a lower bound no greater than the upper one, hence the max. If the
    // limits were 30 and 20, the pitch would become 30.
    angle = {std::clamp(Orbit::WrapPitch(newAngle.x), MinPitchAngle, std::max(MinPitchAngle, MaxPitchAngle)),
             std::fmod(newAngle.y, 360.0f)};
}

void CameraFollow::ClampRotationAndDistance() {
    SetDistance(std::clamp(distance, minDistance, std::max(minDistance, maxDistance)));
    angle.x = std::clamp(angle.x, minPitchAngle, std::max(minPitchAngle, maxPitchAngle));
    angle.y = std::fmod(angle.y, 360.0f);
    // fmod keeps the sign, so -390 gives -30 and then 330.
    if (angle.y < 0) angle.y += 360;
}

void CameraFollow::MoveToTarget() {
    if (!target || !GetFocusPoint()) return;
    oldDistance = colliderDistance = distance;
    oldAngle = angle;
    // Must precede SetFocusPoint, which raises the point by this ratio.
    oldFovRatio = fovRatio;
    SetFocusPoint();
    // Leaves the followed position no lag to catch up with.
    lastFocusPos = focusPoint->GetPosition();
    SyncFieldOfView();
}

void CameraFollow::SyncFieldOfView() {
    if (Camera* camera = GetCamera()) camera->fieldOfView = CloseUp(GetBaseFieldOfView(), ScaleFieldOfView);
}

void CameraFollow::UpdatePosition() {
    if (!target || !GetFocusPoint()) return;
    // Easing builds on its last result, so an unsound value would stay in it for good. This starts
    // over from the wanted values.
    if (!Orbit::IsSound({oldAngle.x, oldAngle.y, oldDistance, colliderDistance, oldFovRatio})) MoveToTarget();
    SetFocusPoint();
    UpdateCacheTransform();
}

void CameraFollow::ResetParameters() {
    fieldOfView = authoredFieldOfView;
    TakeLimits();
    SyncFieldOfView();
}

void CameraFollow::CreateFocalPoint(SceneObject* sceneObject) {
    // The focus point belongs to this component, even if its object was passed in: it is destroyed
    // when another replaces it and in OnDestroy.
    if (focusPoint && focusPoint->sceneObject != sceneObject) Destroy(focusPoint->sceneObject);
    focusPoint = (sceneObject ? sceneObject : SceneObject::Make("CameraFocusPoint").Get())->transform;
    MoveToTarget();
}

Vector3 CameraFollow::GetFocusPosition() {
    const Transform* point = GetFocusPoint();
    return point ? point->GetPosition() + GetFocusLift(CloseUp(oldDistance, ScaleDistance)) : Vector3::zero;
}

void CameraFollow::DirectControl(float cameraDistance, float pitch, float yaw, float fov) {
    if (!StopCameraUpdate) {
        Debug::LogError("[CameraFollow] DirectControl can only be used when StopCameraUpdate is set!", this);
        return;
    }
    if (!target) return;
    if (GetFocusPoint()) {
        // The wanted angle and distance stay as they were, so the camera eases back to them once
        // StopCameraUpdate is cleared.
        oldAngle = {pitch, yaw};
        oldDistance = colliderDistance = cameraDistance;
        SetFocusPoint();
        lastFocusPos = focusPoint->GetPosition();
        SetCameraPosition(oldDistance, Quaternion::Euler(pitch, yaw, 0), false);
    }
    if (Camera* camera = GetCamera()) {
        camera->fieldOfView = fov;
        const float base = GetBaseFieldOfView();
        // Works the ratio out from the field of view: with a base of 60 and a scaled value of 40,
        // 50 gives 0.5. Equal values would divide by zero.
        oldFovRatio = ScaleFieldOfView == base ? 0 : (fov - base) / (ScaleFieldOfView - base);
    }
}

void CameraFollow::GetOldParameters(float& cameraDistance, float& pitch, float& yaw, float& fov) {
    const Camera* camera = GetCamera();
    cameraDistance = oldDistance;
    pitch = oldAngle.x;
    yaw = oldAngle.y;
    fov = camera ? camera->fieldOfView : CloseUp(GetBaseFieldOfView(), ScaleFieldOfView);
}

void CameraFollow::SetOldParametersAsCurrent() { Debug::LogError("[CameraFollow] SetOldParametersAsCurrent has been obsoleted!", this); }

Camera* CameraFollow::GetCamera() {
    if (!camera) camera = GetComponentInChildren<Camera>();
    return camera.Get();
}

// Makes the focus point again if it was destroyed with its scene.
Transform* CameraFollow::GetFocusPoint() {
    // An address that no longer tests as alive means a destroyed point. One that was never made
    // stays null, and the callers then do nothing.
    if (focusPoint.Address() && !focusPoint) focusPoint = SceneObject::Make("CameraFocusPoint")->transform;
    return focusPoint.Get();
}

Vector3 CameraFollow::GetFocusLift(float atDistance) const {
    // With distances from 4 to 12 and offsets of 1 and 2, a distance of 8 lifts by 1.5. If the
    // limits leave no range, the offset for the largest distance holds.
    const float part = MaxDistance <= MinDistance ? 1 : Maths::InverseLerp(MinDistance, MaxDistance, atDistance);
    return Vector3::up * Maths::Lerp(minDistanceOffset, maxDistanceOffset, part);
}

// Fills the capitalised limits, which Swipe, Pinch and ChangeAngle use, from the described ones.
// ResetParameters thereby drops changes made to them since.
void CameraFollow::TakeLimits() {
    MinDistance = minDistance;
    MaxDistance = maxDistance;
    MinPitchAngle = minPitchAngle;
    MaxPitchAngle = maxPitchAngle;
    TargetOffset = targetOffset;
}

void CameraFollow::SetFocusPoint() {
    // The offset turns with the target, while the close-up raises the point straight up: a ratio
    // of 0.5 and a ScaleOffset of 0.4 add 0.2.
    focusPoint->SetPosition(target->GetPosition() + target->GetRotation() * TargetOffset + Vector3::up * (oldFovRatio * ScaleOffset));
}

void CameraFollow::UpdateCacheTransform() {
    const float ratio = Maths::Lerp(oldFovRatio, fovRatio, Orbit::Share(FovSmoothing));
    if (std::exchange(oldFovRatio, ratio) != ratio) SyncFieldOfView();
    oldAngle = Maths::Lerp(oldAngle, {angle.x, Orbit::FixTargetAngle(oldAngle.y, angle.y)}, Orbit::Share(RotationSmoothing));
    oldDistance = Maths::Lerp(oldDistance, distance, Orbit::Share(ZoomSmoothing));
    // The close-up goes into the passed values alone. Stored in `oldDistance` or `oldAngle`, it
    // would be applied again in the next frame.
    SetCameraPosition(CloseUp(oldDistance, ScaleDistance), Quaternion::Euler(CloseUp(oldAngle.x, ScalePitch), oldAngle.y, 0), true);
}

void CameraFollow::SetCameraPosition(float nowDistance, const Quaternion& nowRotation, bool useSphereCast) {
    // Limits how far the followed point may trail. A factor of 0.1 at distance 10 gives 1, if
    // `maxFocusBias` allows it; a ratio of 0.5 halves that, and a full close-up leaves none.
    const float maxBias = std::min(focusBiasToDistance * nowDistance, maxFocusBias) * (1 - fovRatio);
    Orbit::Follow(lastFocusPos, focusPoint->GetPosition(), focusBiasLeap, maxBias);
    const Ray back = {lastFocusPos + GetFocusLift(nowDistance), nowRotation * Vector3::back};
    colliderDistance = useSphereCast && useCameraCollider ? FixDistanceBySpherecast(back, nowDistance) : nowDistance;
    transform->SetPositionAndRotation(back.GetPoint(colliderDistance), nowRotation);
}

// Moves in front of a wall at once, and glides out again. Small buildings never push the camera.
float CameraFollow::FixDistanceBySpherecast(const Ray& back, float nowDistance) {
    static const int layers =
        (Ground::GetMaskByWalkableLevel(-1) | LayerMask::Bit(GameLayers::CameraCollider)) & ~LayerMask::Bit(GameLayers::SmallBuilding);
    // Eases from the last distance used, not from the wanted one, so the camera glides out after a
    // wall has held it close.
    const float free = Maths::Lerp(colliderDistance, nowDistance, Orbit::Share(ZoomSmoothing));
    // The cast starts one radius out, so a shorter distance leaves nothing to test.
    if (free <= SphereCastRadius) return free;
    RaycastHit hit;
    const Ray ray = {back.GetPoint(SphereCastRadius), back.direction};
    // Both ends allow for that start: at distance 10 and radius 0.5 the cast reaches 9.5, and a
    // hit after 4 puts the camera at 4.5.
    const float reach = std::max(0.0f, nowDistance - SphereCastRadius);
    return Physics::SphereCast(ray, SphereCastRadius, hit, {reach, layers}) ? hit.distance + SphereCastRadius : free;
}

// Some time after the last drag the camera turns behind the target or, if it is closed up, before the target's face.
void CameraFollow::TurnByItself() {
    if (Time::Game() - lastSwipe <= 1.5) return;
    const float yaw = target->GetEulerAngles().y;
    // Both ratios must be past 0.2, so the turn to the face waits until the close-up is under way
    // and stops as soon as it is being left. It doesn't need AutoRotation.
    if (std::min(oldFovRatio, fovRatio) > 0.2f) return AutoRotateYToAngle(yaw + 180);
    if (!AutoRotation || !AllowYRotation) return;
    const Vector3 view = Flat(focusPoint->GetPosition() - transform->GetPosition());
    // 0.99 is the cosine of about 8 degrees; a smaller deviation is left alone. The view is zero
    // when the camera stands straight above the point.
    if (view != Vector3::zero && Maths::Dot(view, Flat(target->GetForward())) < 0.99f) AutoRotateYToAngle(yaw);
}

void CameraFollow::AutoRotateYToAngle(float targetY) {
    // Moves the wanted yaw, which UpdatePosition then eases towards, so the turn is smoothed
    // twice.
    angle.y = Maths::Lerp(angle.y, Orbit::FixTargetAngle(angle.y, targetY), Orbit::Share(AutoRotateRate));
}

void CameraFollow::FitShadows() {
    const Kestrom::QualityConfig* quality = Kestrom::QualityConfig::Instance();
    if (!quality || Time::Game() < nextShadows) return;
    nextShadows = Time::Game() + 0.1;
    const float reach = Maths::Distance(transform->GetPosition(), target->GetPosition()) + 4;
    // At a reach of 11.8 the present state stays: fine shadows end above 12 and come back at 11.5.
    hasFineShadows = reach <= (hasFineShadows ? 12 : 11.5f); // otherwise they would change whenever the player starts or stops running
    quality->ModifyShadowDistance(std::clamp(reach, 10.0f, 40.0f), hasFineShadows);
}

void CameraFollow::OnCreate() {
    // Comes before ChangeAngle, which clamps to these limits.
    TakeLimits();
    ChangeAngle(OriginAngle);
    oldAngle = angle;
    oldDistance = colliderDistance = distance;
    if (!GetCamera()) throw MissingObject("[CameraFollow] There is no camera on its object or below it.");
    // Read before anything here scales it, as it is the base that close-ups start from and that
    // ResetParameters returns to.
    fieldOfView = authoredFieldOfView = camera->fieldOfView;
}

void CameraFollow::OnEnable() {
    // Puts the camera back if it still stands where OnDisable left it; if something has moved it
    // since, it stays there.
    if (cameraPlace && camera && camera->transform->GetLocalPosition() == freeCameraLocalPosition)
        camera->transform->SetLocalPosition(*cameraPlace);
    cameraPlace.reset();
}

void CameraFollow::OnStart() {
    // SetTarget or CreateFocalPoint may have been called earlier, and a point made then is kept.
    // The placing below needs one.
    if (!focusPoint) CreateFocalPoint();
    SetCameraPosition(oldDistance, Quaternion::Euler(oldAngle.x, oldAngle.y, 0), true);
}

void CameraFollow::OnLateFrame() {
    if (StopCameraUpdate || !target || !GetFocusPoint()) return;
    // Changes the wanted yaw, so it runs before UpdatePosition for the turn to show in the same
    // frame.
    TurnByItself();
    UpdatePosition();
    if (audioListener) audioListener->transform->SetPosition(target->GetPosition());
    FitShadows();
}

void CameraFollow::OnDisable() {
    // Has to be switched on again after the next enabling.
    AutoRotation = false;
    if (const auto* quality = Kestrom::QualityConfig::Instance()) quality->ResetShadowDistance(); // others see farther
    if (!camera || camera->transform == transform) return;                                        // it stays where it looks from
    cameraPlace = camera->transform->GetLocalPosition();
    camera->transform->SetLocalPosition(freeCameraLocalPosition);
}

void CameraFollow::OnDestroy() {
    if (focusPoint) Destroy(focusPoint->sceneObject);
}

} // namespace Client
