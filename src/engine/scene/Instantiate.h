#pragma once

#include "engine/scene/SceneObject.h"

namespace Engine {

// Copies a template or live object with all below it, or a data asset. For a component it copies the whole object and returns the copy's
// component. References within the source lead to the copies, others stay. Run-time state starts afresh, unless its type says otherwise
// (see `AfterCopy`). The copy wakes inside the call.
Ref<Object> Instantiate(Object* source, Transform* parent = nullptr, bool keepWorldPose = false);
Ref<Object> Instantiate(Object* source, const Vector3& position, const Quaternion& rotation, Transform* parent = nullptr);

template <class T, class... A> Ref<T> Instantiate(const Ref<T>& source, const A&... place) {
    return static_cast<T*>(Instantiate(static_cast<Object*>(source.Get()), place...).Get());
}

} // namespace Engine
