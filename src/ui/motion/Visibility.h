#pragma once

#include "engine/ui/canvas/CanvasGroup.h"

namespace Kestrom {

// How widgets come and go.
enum class TransitionModeEnum { Instant = 0, Fade = 1 };
ENGINE_ENUM(TransitionModeEnum, Instant, Fade)

// Shows or hides the group's object by fading it, or at once where nobody sees it. Replaces any fade of the same group that is under way.
// Goes on if the window is closed meanwhile. What fades out takes no touches.
void FadeObject(CanvasGroup& group, bool isShown, float seconds);

} // namespace Kestrom
