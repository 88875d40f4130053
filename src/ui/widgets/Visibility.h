#pragma once

#include "engine/scene/ScriptBehaviour.h"
#include "engine/ui/canvas/CanvasGroup.h"

namespace Kestrom {

// How widgets come and go.
enum class TransitionModeEnum { Instant = 0, Fade = 1 };
ENGINE_ENUM(TransitionModeEnum, Instant, Fade)

// Fades one object in and out. Each change takes over from the one before.
class Fading {
public:
    // At once where nobody sees it. The routine runs on `owner`.
    void Show(CanvasGroup& group, bool isShown, float seconds, ScriptBehaviour& owner);

private:
    RoutineHandle routine;
};

} // namespace Kestrom
