#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/canvas/RectTransform.h"

namespace Kestrom {

// These act on a component's object. The type is a template argument or a normal one.
namespace ComponentExtensions {

inline Component* GetOrAddComponent(Component& component, const Type& type) {
    Component* found = component.sceneObject->GetComponent(type);
    return found ? found : component.sceneObject->AddComponent(type);
}
template <class T> T* GetOrAddComponent(Component& component) { return component.sceneObject->GetOrAddComponent<T>(); }
template <class T> T* GetOrAddComponentDontSave(Component& component) { // one that is added outlives the sweep of unused assets
    if (T* found = component.GetComponent<T>()) return found;
    T* added = component.sceneObject->AddComponent<T>();
    added->hideFlags |= Object::KeepWhenUnused;
    return added;
}
inline bool HasComponent(const Component& component, const Type& type) { return component.sceneObject->GetComponent(type); }
template <class T> bool HasComponent(const Component& component) { return component.GetComponent<T>(); }
// Returns the nearest one, on inactive objects, too.
template <class T> T* GetComponentInParentHard(const Component& component) { return component.GetComponentInParent<T>(true); }

} // namespace ComponentExtensions

namespace SceneObjectExtensions {

inline Component* GetOrAddComponent(SceneObject& object, const Type& type) {
    return ComponentExtensions::GetOrAddComponent(*object.transform, type);
}
template <class T> T* GetOrAddComponent(SceneObject& object) { return object.GetOrAddComponent<T>(); }
inline bool HasComponent(const SceneObject& object, const Type& type) { return object.GetComponent(type); }
template <class T> bool HasComponent(const SceneObject& object) { return object.GetComponent<T>(); }
void SetLayerRecursively(SceneObject& object, int layer);

} // namespace SceneObjectExtensions

namespace TransformExtensions {

inline void SetPosition(Transform& transform, float x, float y, float z) { transform.SetPosition({x, y, z}); }
inline void SetLocalPosition(Transform& transform, float x, float y, float z) { transform.SetLocalPosition({x, y, z}); }
inline void SetLocalScale(Transform& transform, float x, float y, float z) { transform.SetLocalScale({x, y, z}); }

// Finds a transform by its path from this one. An empty path finds the transform itself.
inline Transform* FindHard(Transform& transform, std::string_view path) { return path.empty() ? &transform : transform.Find(path); }

// Finds the first with one of the names: the transform itself, then all below it, depth first, including inactive ones.
Transform* FindByName(Transform& transform, std::initializer_list<std::string_view> names);
inline Transform* FindByName(Transform& transform, std::string_view name) { return FindByName(transform, {name}); }
inline Transform* FindByName(Transform& transform, std::string_view name1, std::string_view name2) {
    return FindByName(transform, {name1, name2});
}
inline Transform* FindByName(Transform& transform, std::string_view name1, std::string_view name2, std::string_view name3) {
    return FindByName(transform, {name1, name2, name3});
}

} // namespace TransformExtensions

namespace RectTransformExtensions {

inline Vector3 GetWorldCenter(const RectTransform& rectangle) {
    const std::array<Vector3, 4> corners = rectangle.GetWorldCorners();
    return (corners[0] + corners[2]) / 2;
}
inline float GetWorldCenterX(const RectTransform& rectangle) { return GetWorldCenter(rectangle).x; }
inline float GetWorldCenterY(const RectTransform& rectangle) { return GetWorldCenter(rectangle).y; }
inline float GetWorldCenterZ(const RectTransform& rectangle) { return GetWorldCenter(rectangle).z; }

// The object's own rectangle, measured from its pivot.
inline float GetWidth(const RectTransform& rectangle) { return rectangle.GetRect().width; }
inline float GetHeight(const RectTransform& rectangle) { return rectangle.GetRect().height; }
inline void GetRectSize(const RectTransform& rectangle, float& width, float& height) {
    const Vector2 size = rectangle.GetRect().GetSize();
    width = size.x, height = size.y;
}
inline void GetRectMin(const RectTransform& rectangle, float& x, float& y) {
    const Rect rect = rectangle.GetRect();
    x = rect.x, y = rect.y;
}
inline void GetRectMax(const RectTransform& rectangle, float& x, float& y) {
    const Rect rect = rectangle.GetRect();
    x = rect.GetXMax(), y = rect.GetYMax();
}

inline void Reset(RectTransform& rectangle) {
    rectangle.SetLocalScale(Vector3::one);
    rectangle.SetLocalRotation({});
}

} // namespace RectTransformExtensions

} // namespace Kestrom

// The client and the engine modules use some of these through their own namespaces.
namespace Client {
namespace ComponentExtensions = Kestrom::ComponentExtensions;
namespace SceneObjectExtensions = Kestrom::SceneObjectExtensions;
namespace TransformExtensions = Kestrom::TransformExtensions;
namespace RectTransformExtensions = Kestrom::RectTransformExtensions;
} // namespace Client
namespace SrpEngine {
namespace ObjectUtility = Kestrom::SceneObjectExtensions;
}
