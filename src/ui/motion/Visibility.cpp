/*
 * Fades a canvas group in a routine and switches its object on before or off afterwards. A map
 * from group to routine tells a new call whether to leave a fade alone, replace it or finish at
 * once.
 */
#include "ui/motion/Visibility.h"

#include "core/Scheduler.h"
#include "engine/platform/Time.h"
#include "engine/ui/events/Leaving.h"

#include <map>
#include <optional>

namespace Kestrom {

static Routine Fade(Ref<CanvasGroup> group, float seconds, bool isShown) {
    std::optional<EventSystems::Leaving> leaving;
    if (!isShown) leaving.emplace(*group->sceneObject);
    const float start = group->alpha, target = isShown ? 1 : 0;
    for (float left = seconds; left > 0;) {
        co_await NextFrame();
        if (!group) co_return;
        left -= Time::GetDeltaTime();
        // From alpha 0.25 to 1 in 0.4 seconds, the first 0.1 gives 0.4375. A fade that turns round
        // starts at the alpha reached and takes the full time again.
        group->alpha = Maths::Lerp(start, target, 1 - left / seconds);
    }
    group->sceneObject->SetActive(isShown);
}

void FadeObject(CanvasGroup& group, bool isShown, float seconds) {
    struct Running {
        RoutineHandle routine;
        bool isShown = false;
    };
    static std::map<const CanvasGroup*, Running> fades;
    std::erase_if(fades, [](const auto& fade) { return !fade.second.routine; });
    SceneObject& object = *group.sceneObject;
    const Running running = fades[&group];
    if (running.routine && running.isShown == isShown && seconds > 0 && object.IsActiveInHierarchy()) return;
    running.routine.Stop();
    const float target = isShown ? 1 : 0;
    if (seconds > 0 && group.alpha != target && (isShown || object.IsActiveSelf())) {
        // On first, as an object that is off itself can't be active in the hierarchy. If a parent
        // is off, the end state is set directly.
        object.SetActive(true);
        if (object.IsActiveInHierarchy()) {
            fades[&group] = {Scheduler::RunRoutine(Fade(&group, seconds, isShown)), isShown};
            return;
        }
    }
    group.alpha = target;
    object.SetActive(isShown);
}

} // namespace Kestrom
