/*
 * Lists the objects below a scene's four roots and describes each by its way down from the root.
 * The SceneKeys constructor finds the roots and fills the groups, and MakeData walks those same
 * lists. An object's position in its group is what KeyOf turns into a key, so another order or
 * filter in the constructor changes the keys.
 */
#include "builder/bakes/SceneKeys.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/scene/Transform.h"

#include <algorithm>

namespace Builder {

using SrpEngine::Modules::SRPSceneData;
using SrpEngine::Modules::SrpTransformPath;

template <class T> static void FindBelow(const Transform& root, std::vector<const SceneObject*>& found) {
    // The root itself is left out, as its path would be empty.
    for (const T* component : root.GetComponentsInChildren<T>(true))
        if (component->transform != &root) found.push_back(component->sceneObject);
}

SceneKeys::SceneKeys(const FinishedScene& scene) {
    // The results follow the order of `roots`, which is also that of `Group`. A missing root stays
    // null and its group empty.
    std::ranges::transform(roots, found.begin(), [&](std::string_view path) { return scene.Find(path); });
    for (const Group group : {Models, Waters})
        if (found[group]) FindBelow<MeshRenderer>(*found[group], objects[group]);
    if (found[Animations]) FindBelow<Animator>(*found[Animations], objects[Animations]);
    if (found[Effects])
        for (const Ref<SceneObject>& child : found[Effects]->Children()) objects[Effects].push_back(child.Get());
}

Ref<SRPSceneData> SceneKeys::MakeData() const {
    const Ref<SRPSceneData> data = New<SRPSceneData>();
    // Groups of 3, 2, 0 and 4 objects get the offsets 0, 3, 5 and 5.
    int offset = 0;
    for (size_t group = 0; group < roots.size(); ++group) {
        auto& paths = data->transformGroups[group].transformPaths;
        data->transformGroups[group].offset = offset;
        for (const SceneObject* object : objects[group]) {
            SrpTransformPath path;
            // Climbs to the root and puts each index in front: the third child of the root's first
            // child gets 0, 2. The climb ends because the constructor lists only objects below the
            // root.
            for (const Transform* step = object->transform; step != found[group]; step = step->GetParent())
                path.paths.insert(path.paths.begin(), step->GetSiblingIndex());
            paths.push_back(std::move(path));
        }
        offset += static_cast<int>(paths.size());
    }
    return data;
}

// Stores the paths of the scene's objects below their roots, in the order of their keys.
void BakeSceneData(const Authored&, const FinishedScene& scene, void* field) {
    *static_cast<Ref<SRPSceneData>*>(field) = SceneKeys(scene).MakeData();
}

} // namespace Builder
