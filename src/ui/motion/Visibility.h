#pragma once

#include "engine/ui/canvas/CanvasGroup.h"

namespace Kestrom {

// How widgets come and go.
enum class TransitionModeEnum { Instant = 0, Fade = 1 };
ENGINE_ENUM(TransitionModeEnum, Instant, Fade)

// Shows or hides the group's object by fading it, or at once where nobody sees it. A fade the other way that is under way turns round, one
// the same way goes on, however often this is called. It also goes on if the window is closed meanwhile. What fades out takes no touches.
void FadeObject(CanvasGroup& group, bool isShown, float seconds);

} // namespace Kestrom
