#pragma once

#include "engine/scene/SceneObject.h"

namespace Engine {

// Returns the component, or raises an error such as "Strip has no RectTransform". If an authored field names the object, the error names
// that field: "loopRoot has no RectTransform", "loopRoot is missing".
Component& NeedComponent(const Type& type, const SceneObject* object, const char* field = nullptr);
template <class T> T& NeedComponent(const Ref<SceneObject>& object, const char* field = nullptr) {
    return static_cast<T&>(NeedComponent(T::StaticType(), object.Get(), field));
}
template <class T> T& NeedComponent(const Component& beside) { return NeedComponent<T>(beside.sceneObject); }

} // namespace Engine
