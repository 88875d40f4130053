/*
 * Gives an object its pose and its place among parents and children. The pose itself lives in
 * `Poses` under the transform's slot: local setters write it there and mark the slot, while world
 * getters ask `Poses` for the computed matrix or rotation. World setters convert into the parent's
 * space and end in the local ones, so checks and marks stay in one place. A change of parent notes
 * the world pose, moves the object between sibling lists, fits the local pose and only then tells
 * others.
 */
#include "engine/scene/Transform.h"

#include "engine/platform/Debug.h"
#include "engine/scene/Accepts.h"
#include "engine/scene/Callbacks.h"
#include "engine/scene/Poses.h"

#include <algorithm>

namespace Engine {

// The authored fields serve only storing and restoring: `BeforeStore` fills them from the live
// pose and `AfterRestore` writes them back. In between they may be out of date, so nothing else
// should read them.
ENGINE_DESCRIBE(Transform) {
    type.Field("localPosition", &Transform::authoredPosition)
        .Field("localRotation", &Transform::authoredRotation)
        .Field("localScale", &Transform::authoredScale)
        .BeforeStore<&Transform::BeforeStore>()
        .AfterRestore<&Transform::AfterRestore>()
        .OnePerObject();
}

// A transform holds one slot for its whole life, though `TakePoseOf` may exchange its number; the
// destructor gives back the one it holds then.
Transform::Transform() : slot(Poses::Add(*this)) {}
Transform::~Transform() { Poses::Remove(slot); }

void Transform::BeforeStore() {
    const Pose& pose = Poses::At(slot);
    authoredPosition = pose.position, authoredRotation = pose.rotation, authoredScale = pose.scale;
}

// Goes round the setters, so it has to mark the slot itself.
void Transform::AfterRestore() {
    Pose& pose = Poses::At(slot);
    pose.position = authoredPosition, pose.rotation = authoredRotation, pose.scale = authoredScale;
    Poses::Mark(slot);
}

void Transform::TakePoseOf(Transform& other) {
    // Needs both old slot numbers, so it comes before they are swapped. Afterwards each slot again
    // names the transform that holds it.
    Poses::SwapOwners(slot, other.slot);
    std::swap(slot, other.slot);
}

// As seen from the parent.

Vector3 Transform::GetLocalPosition() const { return Poses::Position(slot); }
Quaternion Transform::GetLocalRotation() const { return Poses::At(slot).rotation; }
Vector3 Transform::GetLocalEulerAngles() const { return GetLocalRotation().EulerAngles(); }
Vector3 Transform::GetLocalScale() const { return Poses::At(slot).scale; }

// Reports the first bad value of a transform and stays silent about later ones while the flag is
// set, so that a script which fails in each frame does not flood the log. The result is false in
// both cases, so a check can return this call directly.
bool Refuse(const Transform& transform) {
    uint32_t& flags = Poses::StateOf(transform.Slot()).flags;
    if (flags & PoseState::Refused) return false;
    flags |= PoseState::Refused;
    const std::string reason = " stays as it is: a value is no number or endless, as after a division by 0";
    Debug::LogError("[Transform]" + transform.GetName() + reason, &transform);
    return false;
}

void Transform::SetLocalPosition(const Vector3& position) {
    // One sum stands for all three parts: if one of them is NaN or infinite, the sum is no finite
    // number either.
    if (!Accepts(*this, position.SqrMagnitude())) return;
    Poses::At(slot).position = position;
    // Ends the wait that `PlaceLater` began.
    Poses::StateOf(slot).flags &= ~PoseState::Unplaced;
    Poses::Mark(slot);
    OnPositionSet();
}

// A lean way to move in x and y alone. Unlike `SetLocalPosition` it drops a bad value without a
// report, leaves the `Unplaced` flag as it is and does not call `OnPositionSet`. An unchanged
// position leaves the slot unmarked.
void Transform::PlaceAt(float x, float y) {
    Vector3& position = Poses::At(slot).position;
    if ((position.x == x && position.y == y) || !std::isfinite(x * x + y * y)) return;
    position.x = x, position.y = y;
    Poses::Mark(slot);
}

// Until `SetLocalPosition` is called, `IsPlaced` answers false; writing the pose in other ways
// does not clear the flag.
void Transform::PlaceLater() {
    Poses::Mark(slot);
    Poses::StateOf(slot).flags |= PoseState::Unplaced;
}

bool Transform::IsPlaced() const { return !(Poses::StateOf(slot).flags & PoseState::Unplaced); }

void Transform::SetLocalRotation(const Quaternion& rotation) {
    if (!Accepts(*this, Maths::Dot(rotation, rotation))) return;
    Poses::At(slot).rotation = rotation.Normalized(); // else what turns a little in each frame loses its shape within the hour
    Poses::Mark(slot);
}

void Transform::SetLocalEulerAngles(const Vector3& degrees) { SetLocalRotation(Quaternion::Euler(degrees)); }

void Transform::SetLocalScale(const Vector3& scale) {
    if (!Accepts(*this, scale.SqrMagnitude())) return;
    Poses::At(slot).scale = scale;
    Poses::Mark(slot);
}

// In the world.

const Matrix4x4& Transform::LocalToWorld() const { return Poses::World(slot); }
Matrix4x4 Transform::WorldToLocal() const { return LocalToWorld().Inverse(); }

Vector3 Transform::GetPosition() const { return LocalToWorld().GetPosition(); }
Quaternion Transform::GetRotation() const { return Poses::WorldRotation(slot); }
Vector3 Transform::GetEulerAngles() const { return GetRotation().EulerAngles(); }
Vector3 Transform::GetRight() const { return GetRotation() * Vector3::right; }
Vector3 Transform::GetUp() const { return GetRotation() * Vector3::up; }
Vector3 Transform::GetForward() const { return GetRotation() * Vector3::forward; }

// The scale in each of the three directions that is left when the rotation is taken out of the matrix.
static Vector3 ScaleWithout(const Quaternion& rotation, const Matrix4x4& matrix) {
    const Quaternion back = rotation.Inverse();
    const auto column = [&](int number) { return back * Vector3{matrix(0, number), matrix(1, number), matrix(2, number)}; };
    // A column is where the matrix sends one axis. Turned back, it lies along that axis again and
    // shows the scale with its sign: if the rotation takes x to -z and the scale is 2, column 0 is
    // (0, 0, -2), which turns back to (2, 0, 0). Under shear only the part along the axis counts.
    return {column(0).x, column(1).y, column(2).z};
}

Vector3 Transform::GetLossyScale() const { return ScaleWithout(GetRotation(), LocalToWorld()); }

void Transform::SetPosition(const Vector3& position) {
    const Transform* parent = GetParent();
    SetLocalPosition(parent ? parent->InverseTransformPoint(position) : position);
}

void Transform::SetRotation(const Quaternion& rotation) {
    const Transform* parent = GetParent();
    // The world rotation is the parent's times the local one, so the parent's inverse has to stand
    // on the left.
    SetLocalRotation(parent ? parent->GetRotation().Inverse() * rotation : rotation);
}

void Transform::SetEulerAngles(const Vector3& degrees) { SetRotation(Quaternion::Euler(degrees)); }
// Built from the world's axis alone, so the present roll about the new direction is not kept. The
// same holds for `SetUp`.
void Transform::SetRight(const Vector3& direction) { SetRotation(Quaternion::FromToRotation(Vector3::right, direction)); }
void Transform::SetUp(const Vector3& direction) { SetRotation(Quaternion::FromToRotation(Vector3::up, direction)); }
void Transform::SetForward(const Vector3& direction) { SetRotation(Quaternion::LookRotation(direction)); }

void Transform::SetPositionAndRotation(const Vector3& position, const Quaternion& rotation) {
    SetRotation(rotation);
    SetPosition(position);
}

void Transform::Translate(const Vector3& way, Space space) {
    // `Self` turns the way but does not scale it: a way of length 1 moves the object by 1 in the
    // world, even below a parent of scale 3.
    SetPosition(GetPosition() + (space == Space::Self ? TransformDirection(way) : way));
}

void Transform::Rotate(const Vector3& euler, Space space) {
    const Quaternion turn = Quaternion::Euler(euler);
    // The factor on the right acts first. So a turn on the right is about the object's own axes,
    // and one on the left about the world's.
    if (space == Space::Self)
        SetLocalRotation(GetLocalRotation() * turn);
    else
        SetRotation(turn * GetRotation());
}

void Transform::Rotate(const Vector3& axis, float degrees, Space space) {
    const Quaternion turn = Quaternion::AngleAxis(degrees, axis);
    if (space == Space::Self)
        SetLocalRotation(GetLocalRotation() * turn);
    else
        SetRotation(turn * GetRotation());
}

void Transform::LookAt(const Vector3& point, const Vector3& up) {
    const Vector3 way = point - GetPosition();
    // A point at the object's own position gives no direction, and the rotation then stays as it
    // is.
    if (Accepts(*this, way.SqrMagnitude()) && way.Normalized() != Vector3::zero) SetRotation(Quaternion::LookRotation(way, up));
}

Vector3 Transform::TransformPoint(const Vector3& point) const { return LocalToWorld().MultiplyPoint3x4(point); }
Vector3 Transform::InverseTransformPoint(const Vector3& point) const { return WorldToLocal().MultiplyPoint3x4(point); }
// Directions are only turned. Unlike points, they take neither position nor scale from the matrix.
Vector3 Transform::TransformDirection(const Vector3& direction) const { return GetRotation() * direction; }
Vector3 Transform::InverseTransformDirection(const Vector3& direction) const { return GetRotation().Inverse() * direction; }

// Changes. Whoever notes one must also compute the pose: while it stays marked, no further change is noted.

bool Transform::GetHasChanged() const { return Poses::StateOf(slot).flags & PoseState::Changed; }

void Transform::SetHasChanged(bool changed) {
    Poses::World(slot);
    uint32_t& flags = Poses::StateOf(slot).flags;
    flags = changed ? flags | PoseState::Changed : flags & ~PoseState::Changed;
}

uint32_t Transform::WorldVersion() const {
    Poses::World(slot);
    return Poses::StateOf(slot).version;
}

void Transform::Watch(bool on) {
    Poses::World(slot);
    uint32_t& flags = Poses::StateOf(slot).flags;
    // Turning it off also clears `Listed`, so that `TakeMoved` skips a slot which is still waiting
    // in the list.
    flags = on ? flags | PoseState::Watched : flags & ~(PoseState::Watched | PoseState::Listed);
}

// Hands out the watched slots noted since the last call and empties the list. The result points
// into one shared buffer, so it holds only until the next call.
std::span<const uint32_t> Transform::TakeMoved() {
    static std::vector<uint32_t> taken;
    taken.clear();
    for (uint32_t slot : Poses::moved) {
        uint32_t& flags = Poses::StateOf(slot).flags;
        if (!(flags & PoseState::Listed)) continue;
        // Cleared as the slot is taken, so one that stands in the list twice is handed out once.
        flags &= ~PoseState::Listed;
        Poses::World(slot);
        taken.push_back(slot);
    }
    Poses::moved.clear();
    return taken;
}

Transform* Transform::Of(uint32_t slot) { return Poses::OwnerOf(slot); }

// Writes children first: they are marked then, and marking a parent does not walk through them again.
void Transform::Write(std::span<const uint32_t> slots, const float* values) {
    // The values lie part by part, not slot by slot: all rotation x, then all y, z and w, then
    // positions, then scales. With 3 slots, the one at index 1 has its rotation at 1, 4, 7 and 10,
    // its position at 13, 16 and 19 and its scale at 22, 25 and 28. Walking backwards reaches
    // children first only if `slots` names parents before them.
    const size_t count = slots.size();
    for (size_t i = count; i-- > 0;) {
        // The entry is skipped but still has its places in `values`, so the layout depends on
        // `count` alone.
        if (slots[i] == Poses::None) continue;
        Pose& pose = Poses::At(slots[i]);
        const float *rotation = values + i, *position = rotation + 4 * count, *scale = position + 3 * count;
        pose.rotation = {rotation[0], rotation[count], rotation[2 * count], rotation[3 * count]};
        pose.position = {position[0], position[count], position[2 * count]};
        pose.scale = {scale[0], scale[count], scale[2 * count]};
        Poses::Mark(slots[i]);
    }
}

// The counterpart of `Write` with the same layout. For an entry without a slot, the places in
// `values` are left untouched.
void Transform::Read(std::span<const uint32_t> slots, float* values) {
    const size_t count = slots.size();
    for (size_t i = 0; i < count; ++i) {
        if (slots[i] == Poses::None) continue;
        // Taken through the same call as in `GetLocalPosition`; the position in the pose below is
        // left aside.
        const Vector3& position = Poses::Position(slots[i]);
        const auto& [world, rotation, ignored, scale] = Poses::At(slots[i]);
        float* to = values + i;
        for (const float value :
             {rotation.x, rotation.y, rotation.z, rotation.w, position.x, position.y, position.z, scale.x, scale.y, scale.z})
            *std::exchange(to, to + count) = value;
    }
}

// Parent and children.

Transform* Transform::GetRoot() const {
    const SceneObject* root = sceneObject;
    while (root->parent) root = root->parent;
    return root->transform;
}

Transform* Transform::GetChild(int index) const {
    if (index < 0 || index >= GetChildCount())
        throw std::out_of_range("child " + std::to_string(index) + " of " + GetName() + ", which has " + std::to_string(GetChildCount()));
    return sceneObject->children.At(static_cast<size_t>(index)).transform;
}

Transform* Transform::Find(std::string_view path) const {
    const std::string_view first = path.substr(0, path.find('/'));
    // The first child with the name decides, and there is no way back: if two children are called
    // A and only the second has a C, "A/C" gives null.
    for (const Ref<SceneObject>& child : Children())
        if (child->name == first)
            return first.size() == path.size() ? child->transform : child->transform->Find(path.substr(first.size() + 1));
    return nullptr;
}

// An object counts as a child of itself, which `SetParent` relies on to refuse an object as its
// own parent.
bool Transform::IsChildOf(const Transform& other) const {
    const SceneObject* object = sceneObject;
    while (object && object != other.sceneObject) object = object->parent;
    return object;
}

// Windows grow out of nothing and shrink to it. What comes into one that has no size, or leaves it, keeps its own size.
void Transform::KeepWorldPose(const Matrix4x4& world, const Quaternion& rotation) {
    Matrix4x4 local = world;
    if (const Transform* parent = GetParent()) {
        const Matrix4x4 toParent = parent->WorldToLocal();
        // A usable inverse has 1 in this corner, so 0 tells that there is none.
        if (toParent(3, 3) == 0) return OnParentSet(); // there is no way back from the world into a parent without size
        local = toParent * world;
    }
    // Comes before the scale, because the local rotation that results is what the next line takes
    // out of `local`.
    SetRotation(rotation);
    const Vector3 own = GetLocalScale(), scale = ScaleWithout(GetLocalRotation(), local);
    // A world scale of 6 below an unturned parent of scale 3 becomes 2. Where an axis comes out as
    // 0, the object's own scale stays, since a written 0 could not be undone later.
    SetLocalScale({scale.x == 0 ? own.x : scale.x, scale.y == 0 ? own.y : scale.y, scale.z == 0 ? own.z : scale.z});
    SetLocalPosition(local.GetPosition());
}

// Moves the object with all below it; null makes it a root of the scene it is in. All checks come
// before the first change, so a refused call leaves everything as it was.
void Transform::SetParent(Transform* to, bool keepWorldPose) {
    if (to == GetParent()) return;
    if (to && !ObjectHeader::IsAlive(to)) throw MissingObject();
    // Would close a ring, in which walks up to the root never end.
    if (to && to->IsChildOf(*this)) return Debug::LogError("[Transform]SetParent, the new parent stands below " + GetName(), this);
    if (sceneObject->IsEnding()) return Debug::LogError("[Transform]SetParent, " + GetName() + " is being destroyed", this);

    // The pose, the old parent and the scene must be read before `Leave`. The pose still depends
    // on the old parent, and only roots store their scene.
    const Matrix4x4 world = LocalToWorld();
    const Quaternion rotation = GetRotation();
    SceneObject* from = sceneObject->parent;
    const Scene scene = sceneObject->GetScene();
    sceneObject->Leave();
    sceneObject->Join(to ? to->sceneObject : nullptr, scene);
    if (keepWorldPose)
        KeepWorldPose(world, rotation);
    else
        OnParentSet();
    // Comes last, so that whoever is told finds the new parent and the final pose.
    sceneObject->ParentChanged(from);
}

int Transform::GetSiblingIndex() const {
    const SiblingList* siblings = sceneObject->Siblings();
    // The root of a template is in no list and counts as the first.
    return siblings ? static_cast<int>(siblings->IndexOf(*sceneObject)) : 0;
}

void Transform::SetSiblingIndex(int index) {
    SiblingList* siblings = sceneObject->Siblings();
    // Negative numbers mean the first place, and those past the end the last. If the object stands
    // there already, no order changes and nobody is told.
    if (!siblings || !siblings->Move(*sceneObject, static_cast<size_t>(std::max(index, 0)))) return;
    // No parent changes here, so this number is the only sign for those who keep a sorted order,
    // above all for roots, which have no parent to tell.
    ++SceneObject::orderVersion;
    if (sceneObject->parent) Callbacks::ChildMoved(*sceneObject->parent);
}

// Works because `Move` takes an index past the end as the last place.
void Transform::SetAsLastSibling() { SetSiblingIndex(std::numeric_limits<int>::max()); }

} // namespace Engine
