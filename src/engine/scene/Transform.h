#pragma once

#include "engine/scene/Component.h"

namespace Engine {

enum class Space { World = 0, Self = 1 };
ENGINE_ENUM(Space, World, Self)

// Place of a scene object, and its parent and children. Poses lie in flat records with stable slots: a write marks what is below, a read
// computes what is marked on its way up.
class Transform : public Component {
    ENGINE_TYPE(Transform, Component)

public:
    Transform();
    ~Transform() override;

    Vector3 GetPosition() const;
    void SetPosition(const Vector3& position);
    Quaternion GetRotation() const;
    void SetRotation(const Quaternion& rotation);
    Vector3 GetEulerAngles() const;
    void SetEulerAngles(const Vector3& degrees);
    Vector3 GetRight() const;
    void SetRight(const Vector3& direction);
    Vector3 GetUp() const;
    void SetUp(const Vector3& direction);
    Vector3 GetForward() const;
    void SetForward(const Vector3& direction);
    Vector3 GetLocalPosition() const;
    void SetLocalPosition(const Vector3& position);
    Quaternion GetLocalRotation() const;
    void SetLocalRotation(const Quaternion& rotation);
    Vector3 GetLocalEulerAngles() const;
    void SetLocalEulerAngles(const Vector3& degrees);
    Vector3 GetLocalScale() const;
    void SetLocalScale(const Vector3& scale);
    Vector3 GetLossyScale() const;
    void SetPositionAndRotation(const Vector3& position, const Quaternion& rotation);
    bool GetHasChanged() const; // true at first and after each change of the world pose, until cleared
    void SetHasChanged(bool changed);

    void Rotate(const Vector3& euler, Space space = Space::Self);
    void Rotate(float x, float y, float z, Space space = Space::Self) { Rotate(Vector3{x, y, z}, space); }
    void Rotate(const Vector3& axis, float degrees, Space space = Space::Self);
    void Translate(const Vector3& way, Space space = Space::Self);
    void LookAt(const Vector3& point, const Vector3& up = Vector3::up);
    void LookAt(const Transform& target, const Vector3& up = Vector3::up) { LookAt(target.GetPosition(), up); }

    Vector3 TransformPoint(const Vector3& point) const;
    Vector3 InverseTransformPoint(const Vector3& point) const;
    Vector3 TransformDirection(const Vector3& direction) const;
    Vector3 InverseTransformDirection(const Vector3& direction) const;
    const Matrix4x4& LocalToWorld() const;
    Matrix4x4 WorldToLocal() const;

    Transform* GetParent() const { return sceneObject->parent ? sceneObject->parent->transform : nullptr; }
    Transform* GetRoot() const;
    int GetChildCount() const { return static_cast<int>(sceneObject->children.Count()); }
    Transform* GetChild(int index) const; // raises when there is none
    std::span<const Ref<SceneObject>> Children() const { return sceneObject->Children(); }
    Transform* Find(std::string_view path) const; // "Content/ButtonOK", inactive ones too
    bool IsChildOf(const Transform& other) const; // also of itself
    void SetParent(Transform* parent, bool keepWorldPose = true);
    int GetSiblingIndex() const;
    void SetSiblingIndex(int index); // clamped
    void SetAsFirstSibling() { SetSiblingIndex(0); }
    void SetAsLastSibling();

    // For renderers and physics: the record, a number that rises when the world pose may differ, and the watched records that moved.
    uint32_t Slot() const { return slot; }
    uint32_t WorldVersion() const;
    void Watch(bool on);
    static std::span<const uint32_t> TakeMoved();
    static Transform* Of(uint32_t slot);
    // Local poses of a whole rig. The values are ten lists, one for each component of rotations, positions and scales, one behind the
    // other. Parents come before their children; slot -1 is skipped.
    static void Write(std::span<const uint32_t> slots, const float* values);
    static void Read(std::span<const uint32_t> slots, float* values);

protected:
    // For derived classes whose position follows from something else.
    virtual void OnPositionSet() {} // ends the setters of the position
    virtual void OnPlacing() {}     // somebody asks for it, the first time after `PlaceLater`
    virtual void OnParentSet() {}   // and the pose stays as seen from the new one
    void PlaceLater();
    bool IsPlaced() const;
    void PlaceAt(float x, float y); // as seen from the parent, without `OnPositionSet`

private:
    friend class SceneObject;
    friend struct Poses;
    friend struct TemplateCopy;
    uint32_t slot;
    // The pose as content loads and stores it. The one in use lies in the record.
    Vector3 authoredPosition;
    Quaternion authoredRotation;
    Vector3 authoredScale = Vector3::one;

    void BeforeStore();
    void AfterRestore();
    void KeepWorldPose(const Matrix4x4& world, const Quaternion& rotation);
    void TakePoseOf(Transform& other); // with its links, for whoever takes its place
};

} // namespace Engine
