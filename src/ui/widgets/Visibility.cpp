/*
 * Fades a canvas group in a routine, or switches its object at once where a routine could not run.
 */
#include "ui/widgets/Visibility.h"

#include "engine/platform/Time.h"

namespace Kestrom {

static Routine Fade(Ref<CanvasGroup> group, float seconds, bool isShown) {
    // Starts from the present alpha, so a fade that replaces another goes on from where that one
    // stopped.
    const float start = group->alpha, target = isShown ? 1 : 0;
    for (float left = seconds; left > 0;) {
        co_await NextFrame();
        left -= Time::GetDeltaTime();
        group->alpha = Maths::Lerp(start, target, 1 - left / seconds);
    }
    group->sceneObject->SetActive(isShown);
}

void Fading::Show(CanvasGroup& group, bool isShown, float seconds, ScriptBehaviour& owner) {
    SceneObject& object = *group.sceneObject;
    object.SetActive(true);
    routine.Stop();
    if (object.IsActiveInHierarchy() && owner.IsActiveAndEnabled())
        routine = owner.StartRoutine(Fade(&group, seconds, isShown));
    else
        object.SetActive(isShown);
}

} // namespace Kestrom
