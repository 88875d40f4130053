/*
 * Answers whether all groups above a component allow something, and collects the objects whose
 * groups were switched or had a flag changed, until TellChanged passes this on to the behaviours
 * below. Alpha is not watched here, as the canvas content reads it in each Draw.
 */
#include "engine/ui/canvas/CanvasGroup.h"

#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/CanvasContent.h"
#include "engine/ui/graphics/UIBehaviour.h"

#include <algorithm>

namespace Engine {

static std::vector<Ref<SceneObject>> changed; // objects, as a group itself may be gone

ENGINE_DESCRIBE(CanvasGroup) {
    type.Field("alpha", &CanvasGroup::alpha)
        .Field("interactable", &CanvasGroup::interactable)
        .Field("blocksRaycasts", &CanvasGroup::blocksRaycasts)
        .OnePerObject();
}

static bool AllAbove(const Component& component, auto holds) {
    return std::ranges::all_of(component.GetComponentsInParent<CanvasGroup>(true), [&](const CanvasGroup* group) { //
        // A disabled group has no say, and where there is no group the answer is true.
        return !group->GetEnabled() || holds(*group);
    });
}
bool CanvasGroup::IsInteractable(const Component& component) {
    return AllAbove(component, [](const CanvasGroup& group) { return group.interactable; });
}
bool CanvasGroup::BlocksRaycasts(const Component& component) {
    return AllAbove(component, [](const CanvasGroup& group) { return group.blocksRaycasts; });
}

void CanvasGroup::Set(bool& flag, bool value) {
    if (std::exchange(flag, value) != value) MarkChanged();
}

void CanvasGroup::MarkChanged() {
    if (!std::ranges::count(changed, sceneObject)) changed.push_back(sceneObject);
}

void CanvasGroup::OnEnable() {
    // The nodes of a canvas hold only groups that are awake, so they must be found again.
    if (Canvas* canvas = Canvas::Of(*this)) canvas->MarkHierarchy(nullptr);
    MarkChanged();
}
void CanvasGroup::OnDisable() { OnEnable(); }

void CanvasGroup::TellChanged() {
    if (changed.empty()) return;
    // The list is emptied first, so a change made while behaviours are being told waits for the
    // next call and leaves this loop alone.
    for (const Ref<SceneObject>& object : std::exchange(changed, {}))
        if (object)
            for (auto* behaviour : object->GetComponentsInChildren<EventSystems::UIBehaviour>()) behaviour->TellGroupChanged();
}

} // namespace Engine
