/*
 * Starts tweens that move one value of a control from a start to an end and call back on
 * completion. Each function picks the setter, and `TweenValue` does the rest.
 */
#include "ui/motion/ControlTweens.h"

namespace Client {

using Tweening::Tween;
using Tweening::Tweener;

template <auto Set, class T, class V>
static Ref<Tweener> TweenValue(T& control, const V& from, const V& to, float seconds, const Sys::Action<>& complete) {
    // `Set` is a template argument, so the lambda captures nothing and `+` can turn it into a
    // plain function pointer. The cast holds because the setter is bound to this same control.
    const auto set = [](Sys::Object& object, V value) { (static_cast<T&>(object).*Set)(value); };
    const auto tween = Tweening::TweenSystem::To<V>({}, Tweening::Core::DOSetter<V>(&control, +set), to, seconds);
    // The first argument above is empty, so the start value is given here.
    tween->SetStart(from);
    tween->On(Tween::Event::Complete, Tweening::TweenCallback<>(complete));
    return tween;
}

Ref<Tweener> SliderExtensions::DoValueLiner(UI::Slider& slider, float from, float to, float seconds, const Sys::Action<>& complete,
                                            bool fromNow) {
    // With `fromNow` the current value is read once, at this call, and `from` is ignored: a slider
    // at 0.3 that goes to 1 in 2 seconds stands at 0.65 after one.
    const auto tween = TweenValue<&UI::Slider::SetValue>(slider, fromNow ? slider.GetValue() : from, to, seconds, complete);
    tween->SetEase(Tweening::Ease::Linear);
    return tween;
}

Ref<Tweener> ShadowExtensions::DoEffectDistance(UI::Shadow& shadow, const Vector2& from, const Vector2& to, float seconds,
                                                const Sys::Action<>& complete) {
    return TweenValue<&UI::Shadow::SetEffectDistance>(shadow, from, to, seconds, complete);
}

Ref<Tweener> ShadowExtensions::DoEffectColor(UI::Shadow& shadow, const Color& from, const Color& to, float seconds,
                                             const Sys::Action<>& complete) {
    return TweenValue<&UI::Shadow::SetEffectColor>(shadow, from, to, seconds, complete);
}

// Here and in the vertical one, `from` and `to` are normalized positions, not lengths.
Ref<Tweener> ScrollRectExtensions::DoHorizontalPosition(UI::ScrollRect& view, float from, float to, float seconds,
                                                        const Sys::Action<>& complete) {
    return TweenValue<&UI::ScrollRect::SetHorizontalNormalizedPosition>(view, from, to, seconds, complete);
}
Ref<Tweener> ScrollRectExtensions::DoVerticalPosition(UI::ScrollRect& view, float from, float to, float seconds,
                                                      const Sys::Action<>& complete) {
    return TweenValue<&UI::ScrollRect::SetVerticalNormalizedPosition>(view, from, to, seconds, complete);
}

} // namespace Client
