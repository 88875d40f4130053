#pragma once

#include "engine/object/Actions.h"
#include "engine/tween/TweenSystem.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/ScrollRect.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/graphics/MeshEffects.h"

// What the client adds to the controls of the engine. Tweens run on when their control is gone, so that whoever waits for their end is
// told.

namespace Client {

namespace ButtonExtensions {
void SetClickListener(UI::Button& button, const Sys::Action<>& action); // instead of all others
} // namespace ButtonExtensions

namespace ToggleExtensions {
// Instead of all others, and only when it goes on. What the callback itself switches is not told.
void AddClickListener(UI::Toggle& toggle, const Sys::Action<bool>& callback);
} // namespace ToggleExtensions

namespace ImageExtensions {
// Shows a sprite by its asset's name. Calls back once it is seen: not after an error, nor if the image has gone meanwhile.
void LoadSprite(UI::Image& image, const std::string& bundleName, const std::string& spriteName, const Sys::Action<>& complete);
} // namespace ImageExtensions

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
