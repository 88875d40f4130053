/*
 * Sets listeners, sprites and tweens on user interface controls. The click functions replace the
 * listeners a control has, and a sprite is shown when the pool delivers it. The tween functions
 * share `TweenValue`, which drives a setter of the control, and hand back the tween for further
 * settings.
 */
#include "ui/widgets/ControlExtensions.h"

#include "assets/pools/AssetPools.h"

namespace Client {

using Tweening::Tween;
using Tweening::Tweener;

void ButtonExtensions::SetClickListener(UI::Button& button, const Sys::Action<>& action) {
    button.onClick.RemoveAllListeners();
    button.onClick.AddListener(action);
}

void ImageExtensions::LoadSprite(UI::Image& image, const std::string& bundleName, const std::string& spriteName,
                                 const Sys::Action<>& complete) {
    // Holds the image weakly, as it may be destroyed before the sprite arrives.
    const auto show = [shown = WeakRef<UI::Image>(&image), complete](Sprite* sprite) {
        if (!sprite) return;
        Kestrom::SpritePool& pool = Kestrom::SpritePool::Instance();
        if (shown) pool.SetImageSprite(*shown, sprite);
        // Freed even if the image is gone, and only after `SetImageSprite` has used it. `complete`
        // is called only if the sprite was shown.
        pool.Free(sprite);
        if (shown && complete) complete();
    };
    Kestrom::SpritePool::Instance().Load({bundleName, spriteName}, show);
}

// Toggles.

class ToggleClickListener : public Sys::Object {
    ENGINE_TYPE(ToggleClickListener, Sys::Object)

public:
    explicit ToggleClickListener(Sys::Action<bool> callback) : callback(std::move(callback)) {}

    // Passes on only switches to on. If the callback changes the toggle itself, `onValueChanged`
    // leads back here, and `isCalling` drops the nested call.
    void Hear(bool on) {
        if (!on || isCalling) return;
        // Raises the flag while the guard is made and lowers it in the destructor, so an exception
        // from the callback can't leave it up.
        const struct Calling {
            bool& flag;
            ~Calling() { flag = false; }
        } calling{isCalling = true};
        callback(true);
    }

private:
    const Sys::Action<bool> callback;
    bool isCalling = false;
};
ENGINE_DESCRIBE(ToggleClickListener) {}

void ToggleExtensions::AddClickListener(UI::Toggle& toggle, const Sys::Action<bool>& callback) {
    toggle.onValueChanged.RemoveAllListeners();
    // An empty callback only clears the listeners.
    if (callback) toggle.onValueChanged.AddListener(Bind<&ToggleClickListener::Hear>(*New<ToggleClickListener>(callback)));
}

// Tweens.

template <auto Set, class T, class V>
static Ref<Tweener> TweenValue(T& control, const V& from, const V& to, float seconds, const Sys::Action<>& complete) {
    // Captures nothing, so that `+` can turn it into a plain function pointer; the control comes
    // in as the argument.
    const auto set = [](Sys::Object& object, V value) { (static_cast<T&>(object).*Set)(value); };
    // The getter is left empty because `SetStart` supplies the first value.
    const auto tween = Tweening::TweenSystem::To<V>({}, Tweening::Core::DOSetter<V>(&control, +set), to, seconds);
    tween->SetStart(from);
    tween->On(Tween::Event::Complete, Tweening::TweenCallback<>(complete));
    return tween;
}

Ref<Tweener> SliderExtensions::DoValueLiner(UI::Slider& slider, float from, float to, float seconds, const Sys::Action<>& complete,
                                            bool fromNow) {
    // With `fromNow`, `from` is ignored: a slider at 0.4 sent to 1 starts at 0.4. The value is
    // read here, when the tween is made.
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

Ref<Tweener> ScrollRectExtensions::DoHorizontalPosition(UI::ScrollRect& view, float from, float to, float seconds,
                                                        const Sys::Action<>& complete) {
    // Starts at `from` wherever the view stands; a caller who wants to go on from the present
    // place must pass it.
    return TweenValue<&UI::ScrollRect::SetHorizontalNormalizedPosition>(view, from, to, seconds, complete);
}
Ref<Tweener> ScrollRectExtensions::DoVerticalPosition(UI::ScrollRect& view, float from, float to, float seconds,
                                                      const Sys::Action<>& complete) {
    return TweenValue<&UI::ScrollRect::SetVerticalNormalizedPosition>(view, from, to, seconds, complete);
}

} // namespace Client
