#pragma once

#include "engine/tween/Tween.h"
#include "engine/tween/TweenValues.h"

namespace Tweening {

namespace Core {

template <class T> ENGINE_DELEGATE_FAMILY(DOGetter, T);
template <class T> ENGINE_DELEGATE_FAMILY(DOSetter, void, T);

} // namespace Core

// Calls a delegate. This is quicker for a single target, as only the target is held and not the whole list.
template <class R, class... A> R CallDirectly(const Delegate<R(A...)>& delegate, std::type_identity_t<A>... arguments) {
    const auto entries = delegate.List().Entries();
    if (entries.size() != 1) return delegate(arguments...);
    const DelegateList::Entry only = entries[0];
    return Delegate<R(A...)>::IsCallable(only) ? Delegate<R(A...)>::Call(only, std::move(arguments)...) : R();
}

// A way that is not straight: the value after a part of it, from 0 to 1.
template <class T> using TweenShape = std::function<T(const T& start, const T& end, double part)>;

template <class T> class TweenerOf : public Tweener {
public:
    using Self = TweenerOf;

    Core::DOGetter<T> getter; // may be missing once the start is known
    Core::DOSetter<T> setter;
    T startValue{}, endValue{};
    bool snap = false; // to whole numbers
    TweenShape<T> shape;

    TweenerOf(Core::DOGetter<T> getter, Core::DOSetter<T> setter, const T& end, float seconds)
        : Tweener(Ease::OutQuad), getter(std::move(getter)), setter(std::move(setter)), endValue(end) {
        length = Span(seconds);
    }

    void SetStart(const T& value) {
        startValue = value;
        hasStart = true;
    }
    void From(bool relative = false) override {
        if (!CanChange("the start")) return;
        const T found = hasStart ? startValue : getter();
        SetStart(relative ? TweenValues::Add(found, endValue) : endValue);
        endValue = found;
        Set(startValue);
    }

private:
    bool hasStart = false, isOdd = false;

    void Begin() override {
        if (!hasStart) startValue = getter();
    }
    void Show(Calls) override {
        const double cycle = CycleLength();
        Set(ValueAt(ease.At(cycle > 0 ? GetMoment().time / cycle : isForward, cycle)));
    }
    // What gets a value that is no number would be gone for good. So it keeps the last one, and may still find its end.
    void Set(const T& value) {
        if (TweenValues::IsFinite(value))
            CallDirectly<void, T>(setter, value);
        else if (!std::exchange(isOdd, true))
            LogError("a value on the way is no finite number, and is left out. Does its start or its end come from a division by 0?");
    }
    T ValueAt(double part) const {
        const T value = shape ? shape(startValue, endValue, part) : part == 1 ? endValue : TweenValues::Blend(startValue, endValue, part);
        return snap ? TweenValues::Snap(value) : value;
    }
    void Release() override {
        Tweener::Release();
        getter = nullptr;
        setter = nullptr;
        shape = nullptr;
    }
};

// The tweener whose values scripts can change on the way.
class FloatTweener final : public TweenerOf<float> {
    ENGINE_TYPE(FloatTweener, Tweener)

public:
    using TweenerOf::TweenerOf;
};

} // namespace Tweening
