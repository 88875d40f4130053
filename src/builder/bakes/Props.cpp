/*
 * Lists the animated objects and the effects of a scene by their scene keys, for choosing their
 * level of detail. Animated objects also get a box and an entry in a shared table of settings;
 * effects get a key only.
 */
#include "builder/bakes/Appearance.h"
#include "builder/bakes/SceneKeys.h"
#include "engine/animation/Animator.h"
#include "engine/scene/Transform.h"
#include "render/modules/props/DynLODSceneData.h"

namespace Builder {

using namespace SrpEngine::DynLOD;

// Lists objects with animations, with their size in the first pose and the screen size below which they may stand still.
void BakePropLods(const Authored&, const FinishedScene& scene, void* field) {
    const Ref<DynLODAnimatorSceneData> data = New<DynLODAnimatorSceneData>();
    data->avatarInfos = {{.cullScreenSize = 0.02f}};
    const SceneKeys keys(scene);
    const auto& props = keys.In(SceneKeys::Animations);
    for (size_t place = 0; place < props.size(); ++place) {
        const Transform* parent = props[place]->transform->GetParent();
        // The search starts at the parent, so the object's own Animator does not exclude it.
        if (parent && parent->sceneObject->GetComponentInParent<Animator>(true)) continue; // it belongs to the parent's animation
        // `place` counts skipped objects, too, as keys refer to the whole group. The three lists
        // grow together and share their indices.
        data->keyList.push_back(SceneKeys::KeyOf(SceneKeys::Animations, place));
        data->indexAvatarMap.push_back(0);
        // Without a box, a point at the object's position keeps the lists aligned.
        data->bounds.push_back(FindBox(scene, *props[place], true).value_or(Bounds{props[place]->transform->GetPosition(), {}}));
    }
    *static_cast<Ref<DynLODAnimatorSceneData>*>(field) = data;
}

void BakeEffectLods(const Authored&, const FinishedScene& scene, void* field) {
    const Ref<DynLODEffectSceneData> data = New<DynLODEffectSceneData>();
    for (size_t place = 0; place < SceneKeys(scene).In(SceneKeys::Effects).size(); ++place)
        data->keyList.push_back(SceneKeys::KeyOf(SceneKeys::Effects, place));
    *static_cast<Ref<DynLODEffectSceneData>*>(field) = data;
}

} // namespace Builder
