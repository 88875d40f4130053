#pragma once

#include "engine/scene/SceneObject.h"

namespace Engine {

// For what cannot do without: raises an error if there is none, "Strip has no RectTransform". Of an object that an authored field names it
// tells the field: "loopRoot has no RectTransform", "loopRoot is missing".
Component& NeedComponent(const Type& type, const SceneObject* object, const char* field = nullptr);
template <class T> T& NeedComponent(const Ref<SceneObject>& object, const char* field = nullptr) {
    return static_cast<T&>(NeedComponent(T::StaticType(), object.Get(), field));
}
template <class T> T& NeedComponent(const Component& beside) { return NeedComponent<T>(beside.sceneObject); }

} // namespace Engine
