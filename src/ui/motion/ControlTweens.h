#pragma once

#include "engine/object/Actions.h"
#include "engine/tween/TweenSystem.h"
#include "engine/ui/controls/ScrollRect.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/graphics/MeshEffects.h"

// Changes values of controls over time. Tweens run on when their control is destroyed, so that their callbacks always come.

namespace Client {

namespace SliderExtensions {
Ref<Tweening::Tweener> DoValueLiner(UI::Slider& slider, float from, float to, float seconds, const Sys::Action<>& complete, bool fromNow);
} // namespace SliderExtensions

namespace ShadowExtensions {
Ref<Tweening::Tweener> DoEffectDistance(UI::Shadow& shadow, const Vector2& from, const Vector2& to, float seconds,
                                        const Sys::Action<>& complete);
Ref<Tweening::Tweener> DoEffectColor(UI::Shadow& shadow, const Color& from, const Color& to, float seconds, const Sys::Action<>& complete);
} // namespace ShadowExtensions

namespace ScrollRectExtensions {
Ref<Tweening::Tweener> DoHorizontalPosition(UI::ScrollRect& view, float from, float to, float seconds, const Sys::Action<>& complete);
Ref<Tweening::Tweener> DoVerticalPosition(UI::ScrollRect& view, float from, float to, float seconds, const Sys::Action<>& complete);
} // namespace ScrollRectExtensions

} // namespace Client
