/*
 * Gives scripts the transform hierarchy and its positions, rotations and scales. Overloads that
 * scripts know by one name are registered one by one, some as lambdas that fill in what the
 * engine's defaults supply. Helpers from TransformExtensions take the transform as their first
 * argument, which lets them appear beside the real member functions. Looping over a transform in a
 * script goes through GetEnumerator, which yields its children.
 */
#include "engine/scene/Transform.h"
#include "binding/Table.h"
#include "core/scene/SceneExtensions.h"

namespace Client {

static Ref<Script::Enumerator> GetEnumerator(Transform& transform) {
    // The children are gathered into a list before the enumerator is made, so a loop that moves
    // children to another parent or reorders them does not disturb a walk over the live
    // collection. The list holds the transform of each child, since Children() yields the objects
    // that own them.
    std::vector<Transform*> children;
    for (const auto& child : transform.Children()) children.push_back(child->transform);
    return Script::Enumerate(children);
}

static void Bind(ClassTable<Transform>& type) {
    // Rotate has six forms, and the number of arguments does not settle which one is meant: two of
    // them take two arguments (angles and a space, or an axis and degrees) and two take three
    // (three angles, or an axis, degrees and a space). The argument types have to decide.
    // Assigning `parent` does the same as SetParent with one argument, so both leave the further
    // argument to Transform's default. FindByName takes one, two or three names.
    type.Function("SetParent", [](Transform& t, Transform* parent) { t.SetParent(parent); })
        .Function("SetParent", &Transform::SetParent)
        .Function("Rotate", [](Transform& t, const Vector3& euler) { t.Rotate(euler); })
        .Function<void(const Vector3&, Space)>("Rotate", &Transform::Rotate)
        .Function("Rotate", [](Transform& t, const Vector3& axis, float degrees) { t.Rotate(axis, degrees); })
        .Function("Rotate", [](Transform& t, float x, float y, float z) { t.Rotate(x, y, z); })
        .Function<void(const Vector3&, float, Space)>("Rotate", &Transform::Rotate)
        .Function<void(float, float, float, Space)>("Rotate", &Transform::Rotate)
        .Function("LookAt", [](Transform& t, const Transform& target) { t.LookAt(target); })
        .Function("LookAt", [](Transform& t, const Vector3& point) { t.LookAt(point); })
        .Function<void(const Transform&, const Vector3&)>("LookAt", &Transform::LookAt)
        .Function<void(const Vector3&, const Vector3&)>("LookAt", &Transform::LookAt)
        .Function("TransformPoint", &Transform::TransformPoint)
        .Function("TransformPoint",
                  [](Transform& t, float x, float y, float z) {
                      // Packs the three numbers into a vector, so TransformPoint(1, 2, 3) gives
                      // the same result as passing the vector (1, 2, 3).
                      return t.TransformPoint({x, y, z});
                  })
        .Function("InverseTransformPoint", &Transform::InverseTransformPoint)
        .Function("InverseTransformPoint",
                  [](Transform& t, float x, float y, float z) {
                      // Same packing as above, but for the way back from world to local space.
                      return t.InverseTransformPoint({x, y, z});
                  })
        .Function("SetAsFirstSibling", &Transform::SetAsFirstSibling)
        .Function("SetAsLastSibling", &Transform::SetAsLastSibling)
        .Function("SetSiblingIndex", &Transform::SetSiblingIndex)
        .Function("GetSiblingIndex", &Transform::GetSiblingIndex)
        .Function("Find", &Transform::Find)
        .Function("GetEnumerator", &GetEnumerator)
        .Function("GetChild", &Transform::GetChild)
        .Function<Transform*(Transform&, std::string_view)>("FindByName", &TransformExtensions::FindByName)
        .Function<Transform*(Transform&, std::string_view, std::string_view)>("FindByName", &TransformExtensions::FindByName)
        .Function<Transform*(Transform&, std::string_view, std::string_view, std::string_view)>("FindByName",
                                                                                                &TransformExtensions::FindByName)
        .Function("FindHard", &TransformExtensions::FindHard)
        .Variable("parent", &Transform::GetParent, [](Transform& t, Transform* parent) { t.SetParent(parent); })
        .ReadOnly("root", &Transform::GetRoot)
        .Plain()
        .Function("SetPositionAndRotation", &Transform::SetPositionAndRotation)
        .Function("SetLocalScale", &TransformExtensions::SetLocalScale)
        .Function("SetLocalPosition", &TransformExtensions::SetLocalPosition)
        .Function("SetPosition", &TransformExtensions::SetPosition)
        .Variable("position", &Transform::GetPosition, &Transform::SetPosition)
        .Variable("localPosition", &Transform::GetLocalPosition, &Transform::SetLocalPosition)
        .Variable("eulerAngles", &Transform::GetEulerAngles, &Transform::SetEulerAngles)
        .Variable("localEulerAngles", &Transform::GetLocalEulerAngles, &Transform::SetLocalEulerAngles)
        .Variable("right", &Transform::GetRight, &Transform::SetRight)
        .Variable("up", &Transform::GetUp, &Transform::SetUp)
        .Variable("forward", &Transform::GetForward, &Transform::SetForward)
        .Variable("rotation", &Transform::GetRotation, &Transform::SetRotation)
        .Variable("localRotation", &Transform::GetLocalRotation, &Transform::SetLocalRotation)
        .Variable("localScale", &Transform::GetLocalScale, &Transform::SetLocalScale)
        .ReadOnly("childCount", &Transform::GetChildCount)
        .ReadOnly("lossyScale", &Transform::GetLossyScale)
        .Variable("hasChanged", &Transform::GetHasChanged, &Transform::SetHasChanged);
}
EXPOSE(ClassTable, Transform)

EXPOSE_ENUM("Engine.Space", Space)

} // namespace Client
