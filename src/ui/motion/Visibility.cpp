#include "ui/motion/Visibility.h"

#include "core/Scheduler.h"
#include "engine/platform/Time.h"

#include <map>

namespace Kestrom {

static Routine Fade(Ref<CanvasGroup> group, float seconds, bool isShown) {
    const float start = group->alpha, target = isShown ? 1 : 0;
    for (float left = seconds; left > 0;) {
        co_await NextFrame();
        if (!group) co_return;
        left -= Time::GetDeltaTime();
        group->alpha = Maths::Lerp(start, target, 1 - left / seconds);
    }
    group->sceneObject->SetActive(isShown);
}

void FadeObject(CanvasGroup& group, bool isShown, float seconds) {
    static std::map<const CanvasGroup*, RoutineHandle> fades;
    std::erase_if(fades, [](const auto& fade) { return !fade.second; });
    SceneObject& object = *group.sceneObject;
    object.SetActive(true);
    fades[&group].Stop();
    if (seconds > 0 && object.IsActiveInHierarchy()) {
        fades[&group] = Scheduler::RunRoutine(Fade(&group, seconds, isShown));
        return;
    }
    group.alpha = isShown ? 1 : 0;
    object.SetActive(isShown);
}

} // namespace Kestrom
