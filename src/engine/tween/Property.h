#pragma once

#include "engine/tween/TweenSystem.h"

#include <optional>

namespace Tweening {

// Tweens of what an object has, given as a field or as methods or functions that read and write it:
//     TweenProperty<&Camera::fieldOfView>(camera, 30, 2);
//     TweenPart<&Transform::GetPosition, &Transform::SetPosition, &Vector3::x>(transform, 5, 1);
template <auto Get, class T> using PropertyType = std::remove_cvref_t<std::invoke_result_t<decltype(Get), T&>>;

template <auto Set, class T, class V> void SetProperty(T& owner, const V& value) {
    if constexpr (std::is_member_object_pointer_v<decltype(Set)>)
        owner.*Set = value;
    else
        std::invoke(Set, owner, value);
}

template <auto Get, auto Set = Get, class T, class V = PropertyType<Get, T>>
auto TweenProperty(T& owner, const std::type_identity_t<V>& end, float seconds, bool snap = false) {
    const auto get = [](Sys::Object& object) -> V { return std::invoke(Get, static_cast<T&>(object)); };
    const auto set = [](Sys::Object& object, V value) { SetProperty<Set>(static_cast<T&>(object), value); };
    const auto tween = TweenSystem::To<V>(Core::DOGetter<V>(&owner, +get), Core::DOSetter<V>(&owner, +set), end, seconds);
    tween->SetTarget(&owner);
    tween->snap = snap;
    return tween;
}

template <auto Get, auto Set, auto Part, class T> Ref<FloatTweener> TweenPart(T& owner, float end, float seconds, bool snap = false) {
    const auto get = [](Sys::Object& object) -> float { return std::invoke(Get, static_cast<T&>(object)).*Part; };
    const auto set = [](Sys::Object& object, float value) {
        PropertyType<Get, T> whole = std::invoke(Get, static_cast<T&>(object));
        whole.*Part = value;
        SetProperty<Set>(static_cast<T&>(object), whole);
    };
    const auto tween = TweenSystem::To<float>(Core::DOGetter<float>(&owner, +get), Core::DOSetter<float>(&owner, +set), end, seconds);
    tween->SetTarget(&owner);
    tween->snap = snap;
    return tween;
}

// Moves a value along one of the `Shapes`, which needs no end.
template <auto Get, auto Set, class T> Ref<Tweener> TweenAlong(T& owner, Shapes::Shape shape, float seconds, bool snap = false) {
    const auto tween = TweenProperty<Get, Set>(owner, {}, seconds, snap);
    tween->shape = std::move(shape);
    return tween;
}

// Moves a value in arcs of this height, as a sequence.
template <auto Get, auto Set, class T>
Ref<Sequence> TweenJump(T& owner, const Vector3& end, float height, int jumps, float seconds, bool snap = false) {
    const auto tween = TweenProperty<Get, Set>(owner, end, seconds, snap);
    tween->shape = Shapes::Jump(height, jumps);
    tween->SetEase(Ease::Linear);
    const Ref<Sequence> sequence = TweenSystem::MakeSequence();
    sequence->Append(*tween);
    sequence->SetTarget(&owner);
    return sequence;
}

enum class RotateMode { Fast = 0, FastBeyond360 = 1 }; // the short way; each angle from what it is to what is given
ENGINE_ENUM(RotateMode, Fast, FastBeyond360)

template <auto Get, auto Set, class T> Ref<Tweener> TweenRotation(T& owner, const Vector3& degrees, float seconds, RotateMode mode) {
    const auto tween = TweenProperty<Get, Set>(owner, Quaternion::Euler(degrees), seconds);
    if (mode == RotateMode::FastBeyond360)
        tween->shape = [degrees](const Quaternion& start, const Quaternion&, double part) {
            return Quaternion::Euler(TweenValues::Blend(start.EulerAngles(), degrees, part));
        };
    return tween;
}

// Turns towards a point, as seen from where the object is when it starts to turn.
template <auto GetPosition, auto Get, auto Set, class T> Ref<Tweener> TweenLookAt(T& owner, const Vector3& point, float seconds) {
    const auto tween = TweenProperty<Get, Set>(owner, {}, seconds);
    tween->shape = [who = Ref<T>(&owner), point, end = std::optional<Quaternion>()](const Quaternion& start, auto&, double part) mutable {
        if (!end) end = Quaternion::LookRotation(point - std::invoke(GetPosition, *who));
        return TweenValues::Blend(start, *end, part);
    };
    return tween;
}

} // namespace Tweening
