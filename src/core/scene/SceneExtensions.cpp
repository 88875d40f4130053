/*
 * Walks an object and everything below it, to set a layer or to find a name.
 */
#include "core/scene/SceneExtensions.h"

#include <algorithm>

namespace Kestrom {

void SceneObjectExtensions::SetLayerRecursively(SceneObject& object, int layer) {
    object.layer = layer;
    for (const Ref<SceneObject>& child : object.transform->Children()) SetLayerRecursively(*child, layer);
}

Transform* TransformExtensions::FindByName(Transform& transform, std::initializer_list<std::string_view> names) {
    // The order of `names` does not count: a parent with the last name wins over its child with
    // the first.
    if (std::ranges::find(names, transform.sceneObject->name) != names.end()) return &transform;
    for (const Ref<SceneObject>& child : transform.Children())
        if (Transform* found = FindByName(*child->transform, names)) return found;
    return nullptr;
}

} // namespace Kestrom
