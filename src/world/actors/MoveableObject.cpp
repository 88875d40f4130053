/*
 * Carries out orders to move, turn and place an actor. `MoveTo` and `RotateTo` store goals, and
 * `OnFrame` approaches both at once and reports when each is reached. Apart from that, a culling
 * box follows the actor, and its changes of visibility are handed to the registered elements.
 * Turning culling off, by order or by disabling the component, tells them that they are visible.
 */
#include "world/actors/MoveableObject.h"

#include "engine/object/maths/LayerMask.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/Transform.h"
#include "world/navigation/Ground.h"

namespace Client {

ENGINE_DESCRIBE(MoveableObject) {
    type.Field("isWalkFree", &MoveableObject::isWalkFree)
        .Field("useScaledTime", &MoveableObject::useScaledTime)
        .Field("enableCulling", &MoveableObject::enableCulling);
}

enum Result { Stopped = 0, Done = 1 };
static void Report(const Sys::Action<int>& callback, Result result) {
    if (callback) callback(result);
}

void MoveableObject::MoveTo(const Vector3& target, float speed) {
    moveTo = target;
    moveSpeed = speed;
    isMoving = true;
}

void MoveableObject::StopMove() {
    // Silent if nothing was moving. The flag falls before the call, so a move ordered by the
    // callback survives.
    if (std::exchange(isMoving, false)) Report(moveCallback, Stopped);
}

// Heights are left out, so the actor turns without tilting. A point straight above or below gives
// no direction; the order is then ignored and an earlier turn goes on.
void MoveableObject::RotateTo(const Vector3& target, float speed) {
    const Vector3 position = transform->GetPosition(), way = {target.x - position.x, 0, target.z - position.z};
    if (way.SqrMagnitude() <= 0) return;
    rotateTarget = Quaternion::LookRotation(way);
    rotateSpeed = speed;
    isRotating = true;
}

// Unlike `StopMove` it reports even if no turn was running, and so does each `SetRotation`.
void MoveableObject::StopRotate() {
    isRotating = false;
    Report(rotateCallback, Stopped);
}

void MoveableObject::SetRotation(const Quaternion& rotation) {
    transform->SetRotation(rotation);
    StopRotate();
}

void MoveableObject::SetRotationX(float x) { SetRotation(Quaternion::Euler(x, transform->GetEulerAngles().y, 0)); }
// Doesn't end a running turn, which goes on from the new angle.
void MoveableObject::SetRotationOffset(const Vector3& degrees) { transform->SetEulerAngles(transform->GetEulerAngles() + degrees); }

void MoveableObject::SetPosition(const Vector3& position) { transform->SetPosition(FixToGround(position) + offset + flyOffset); }

void MoveableObject::SetPosition(float x, float y, float z) {
    SetPosition({x, y, z});
    // The goal lies in another direction from the new place, so the actor turns again, at the
    // speed of its last turn.
    if (isMoving) RotateTo(moveTo, rotateSpeed);
}

void MoveableObject::SetOffset(const Vector3& value) {
    offset = value;
    const Vector3 place = transform->GetPosition();
    transform->SetPosition(Ground::GetNextPoint(place, place, groundLevel) + offset + flyOffset);
}

void MoveableObject::SetFlyOffset(const Vector3& value) {
    flyOffset = value;
    SetOffset(offset);
}

Vector3 MoveableObject::FixToGround(const Vector3& position) const { return Ground::GetGroundPoint(position, groundLevel); }

float MoveableObject::HeightByMask(int layerMask, const Vector3& position) const {
    const Vector3 place = position == Vector3::zero ? transform->GetPosition() : position;
    return Ground::GetHeightByLayerMask(place.x, place.z, layerMask);
}

// Looks the cell up again only if x or z has changed. After `ClearGridType` the remembered place
// is empty and equals no other, which forces a lookup.
GroundType MoveableObject::GetGridType() {
    const Vector3 position = transform->GetPosition();
    const Vector2 place = {position.x, position.z};
    if (gridPosition != place) {
        gridPosition = place;
        // Levels below -1 are asked for as -1.
        gridType = Ground::GetCellType(place.x, place.y, std::max(groundLevel, -1));
    }
    return gridType;
}

void MoveableObject::SetEnableCulling(bool on) {
    // If the value is the same there is nothing to do; before the object is awake it is just
    // stored, and `OnEnable` acts on it.
    if (std::exchange(enableCulling, on) == on || !IsAwake()) return;
    if (on) return box.Enable();
    box.Disable();
    // The box reports no more, so elements that were hidden would stay that way.
    ChangeVisible(true);
}

static void SetVisible(ICulling& element, bool isVisible) { isVisible ? element.InVisible() : element.OutVisible(); }

void MoveableObject::AddCullingObj(ICulling& element) {
    if (HasCullingObj(element)) return Debug::LogError("[MoveableObject] AddCullingObj 重复插入", this);
    cullings.push_back(&element);
    SetVisible(element, isVisible);
}

void MoveableObject::RemoveCullingObj(ICulling& element) {
    if (!std::erase(cullings, &element)) Debug::LogError("[MoveableObject] RemoveCullingObj 移除失败", this);
}

void MoveableObject::ChangeVisible(bool visible) {
    isVisible = visible;
    const std::vector<ICulling*> now = cullings; // elements may be added and removed meanwhile
    for (ICulling* element : now)
        if (HasCullingObj(*element)) SetVisible(*element, visible);
}

// Drops the orders and callbacks without calling them.
void MoveableObject::Reset() {
    useScaledTime = isMoving = isRotating = false;
    offset = flyOffset = {};
    ClearGridType();
    moveCallback = rotateCallback = {};
    isVisible = true;
    std::erase_if(cullings, [this](ICulling* element) { // its own figure stays
        const auto* component = dynamic_cast<const Component*>(element);
        return !component || !component->transform->IsChildOf(*transform);
    });
}

void MoveableObject::OnCreate() {
    box.visibleChangedCallBack = [this](bool visible) { ChangeVisible(visible); };
}

void MoveableObject::OnEnable() {
    // The centre comes first, so that culling doesn't start with the place from before.
    box.UpdateCenter(transform->GetPosition());
    if (enableCulling) box.Enable();
}

// Measures the way on the ground plane. At speed 5 a frame of 0.02 seconds makes a step of 0.1;
// with 0.08 left the actor takes the goal's x and z instead of running past it. The comparison
// with zero covers a step of 0 at the goal.
Vector3 MoveableObject::Walk(const Vector3& from, float step, bool& isThere) const {
    const Vector3 way = {moveTo.x - from.x, 0, moveTo.z - from.z};
    isThere = step * step > way.SqrMagnitude() || way == Vector3::zero;
    const Vector3 next = isThere ? Vector3{moveTo.x, from.y, moveTo.z} : from + way.Normalized() * step;
    return isWalkFree ? next : Ground::GetNextPoint(from, next, groundLevel);
}

void MoveableObject::OnFrame() {
    const Vector3 position = transform->GetPosition();
    box.UpdateCenter(position);
    if (!isMoving && !isRotating) return;
    const float seconds = useScaledTime ? Time::GetDeltaTime() : Time::GetUnscaledDeltaTime();
    bool isThere = false, isTurned = false;
    const Vector3 next = isMoving ? Walk(position, seconds * moveSpeed, isThere) : position;
    // A copy, as the move callback below may replace `rotateTarget`.
    const Quaternion goal = rotateTarget;
    if (isRotating) {
        // Takes a share of the angle that is left: at speed 10 and 0.02 seconds that is a fifth,
        // so 90 degrees become 72 and then 57.6. The end is cut off below a hundredth.
        Quaternion rotation = Maths::Slerp(transform->GetRotation(), goal, seconds * rotateSpeed);
        isTurned = Maths::Angle(rotation, goal) < 0.01f;
        if (isTurned) rotation = goal;
        isMoving ? transform->SetPositionAndRotation(next, rotation) : transform->SetRotation(rotation);
    } else {
        transform->SetPosition(next);
    }
    if (isThere) {
        isMoving = false;
        Report(moveCallback, Done); // which may order another turn, or destroy the actor
    }
    // If the move callback ordered a different turn or stopped this one, the old turn's end isn't
    // reported.
    if (isTurned && isRotating && rotateTarget == goal && ObjectHeader::IsAlive(this)) {
        isRotating = false;
        Report(rotateCallback, Done);
    }
}

// After the box is off no change would arrive, so the elements are told that they are visible.
// Culling is then left on, and the next `OnEnable` starts the box again.
void MoveableObject::OnDisable() {
    ClearGridType();
    box.Disable();
    ChangeVisible(true);
    enableCulling = true;
}

// The list doesn't own its elements; they are forgotten without a call.
void MoveableObject::OnDestroy() { cullings.clear(); }

} // namespace Client
