#pragma once

#include "engine/tween/Sequence.h"
#include "engine/tween/Shapes.h"
#include "engine/tween/TweenerOf.h"

namespace Tweening {

// Makes tweens, and moves all that play.
struct TweenSystem {
    static inline float timeScale = 1; // multiplied with that of the game

    // These start from the value as it is then, or from the given start.
    template <class T>
    static auto To(Core::DOGetter<T> getter, Core::DOSetter<T> setter, const std::type_identity_t<T>& end, float seconds) {
        using Tweener = std::conditional_t<std::is_same_v<T, float>, FloatTweener, TweenerOf<T>>;
        const Ref<Tweener> tween = New<Tweener>(std::move(getter), std::move(setter), end, seconds);
        Add(tween);
        return tween;
    }
    static Ref<FloatTweener> To(Core::DOSetter<float> setter, float start, float end, float seconds);
    static Ref<Tweener> ToAlpha(Core::DOGetter<Color> getter, Core::DOSetter<Color> setter, float alpha, float seconds);
    static Ref<Tweener> Shake(const Core::DOGetter<Vector3>& getter, const Core::DOSetter<Vector3>& setter, float seconds,
                              const ShakeSettings& settings);
    static Ref<Sequence> MakeSequence();

    // Calls the function with each tween of that id or target, the oldest first, except those in sequences. Returns their number.
    static int ForEach(const TweenId& idOrTarget, const std::function<void(Tween&)>& call);
    static void Clear(); // kills all, without completing them

    // Steps of a frame.
    static void StepFixed(); // in physics steps, behind `OnPhysicsStep`
    static void Step();      // in `Animation`
    static void StepLate();  // in `AfterLate`; shows the start of what was made meanwhile, too
    static void Sweep();     // lets go of those that were killed

private:
    friend class Tween;
    friend class Sequence;
    static inline bool hasLeavers = false; // some were killed, or belong elsewhere now

    static void Add(const Ref<Tween>& tween);
    static size_t HashOf(const TweenId& id);
    static void Pass(UpdateType type, double seconds, double real);
    static void ShowStarts(size_t count);
};

} // namespace Tweening
