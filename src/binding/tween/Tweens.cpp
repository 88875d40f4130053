#include "binding/Defaults.h"
#include "engine/object/maths/AnimationCurve.h"
#include "engine/platform/Debug.h"
#include "engine/tween/TweenSystem.h"
#include "script/Any.h"

namespace Client::TweenTables {

using namespace Tweening;
using Core::DOGetter;
using Core::DOSetter;
using Script::Any;
using Event = Tween::Event;

static TweenId ToId(const Any& value) {
    return std::visit(
        [&](const auto& id) -> TweenId {
            using T = std::decay_t<decltype(id)>;
            if constexpr (std::is_same_v<T, Script::Numbers>) {
                [[maybe_unused]] static const bool isTold = (Debug::LogWarning("[Tween]a vector or colour cannot be an id"), true);
                return {};
            } else if constexpr (std::is_base_of_v<Script::Reference, T>)
                return ScriptKey{id.Number(), std::make_shared<Any>(value)};
            else
                return id;
        },
        value.Get());
}
static Any FromId(const TweenId& id) {
    return std::visit(
        [](const auto& value) {
            if constexpr (std::is_same_v<std::decay_t<decltype(value)>, ScriptKey>)
                return *static_cast<const Any*>(value.thing.get());
            else
                return Any(value);
        },
        id);
}

// Make a method callable in three forms: for one tween, as a link in a chain of calls, and for all tweens of an id or target.
template <auto Method, class... A> static void One(Tween& tween, A... arguments) { (tween.*Method)(std::move(arguments)...); }
template <class T, auto Method, class... A> static T* Chained(T& tween, A... arguments) {
    (tween.*Method)(std::move(arguments)...);
    return &tween;
}
template <auto Method, class... A> static int All(const Any& idOrTarget, A... arguments) {
    return TweenSystem::ForEach(ToId(idOrTarget), [&](Tween& tween) { (tween.*Method)(arguments...); });
}

template <class T, Event E> static T* On(T& tween, const TweenCallback<>& callback) {
    tween.On(E, callback);
    return &tween;
}
template <class T, class... A> static T* SetEase(T& tween, A... easing) {
    tween.SetEase(Easing(easing...));
    return &tween;
}

// The members that tweeners and sequences share. Each returns its own type.
template <class T> static void BindChain(ClassTable<T>& type) {
    type.Function("SetDelay", &Chained<T, &Tween::SetDelay, float>)
        .Function("OnKill", &On<T, Event::Kill>)
        .Function("OnComplete", &On<T, Event::Complete>)
        .Function("OnUpdate", &On<T, Event::Update>)
        .Function("OnRewind", &On<T, Event::Rewind>)
        .Function("OnPause", &On<T, Event::Pause>)
        .Function("OnPlay", &On<T, Event::Play>)
        .Function("OnStart", &On<T, Event::Start>)
        .Function("SetUpdate", &Chained<T, &Tween::SetUnscaled, bool>)
        .Function("SetEase", &SetEase<T, Ease>)
        .Function("SetEase", &SetEase<T, const AnimationCurve&>)
        .Function("SetEase",
                  [](T& tween, const EaseFunction& function) {
                      if (!function) throw std::invalid_argument("there is no such ease: see Tweening.Ease");
                      return SetEase(tween, function);
                  })
        .Function("SetEase", &SetEase<T, Ease, float>)
        .Function("SetEase", &SetEase<T, Ease, float, float>)
        .Function("SetTarget", &Chained<T, &Tween::SetTarget, Sys::Object*>)
        .Function("SetId", [](T& tween, const Any& id) {
            tween.SetId(ToId(id));
            return &tween;
        });
    WithDefaults<&Chained<T, &Tween::SetUpdate, UpdateType, bool>, false>::Add(type, "SetUpdate");
    WithDefaults<&Chained<T, &Tween::SetLoops, int, LoopType>, LoopType::Restart>::Add(type, "SetLoops");
    WithDefaults<&Chained<T, &Tween::SetAutoKill, bool>, true>::Add(type, "SetAutoKill");
}

static void Bind(ClassTable<Tween>& type) {
    type.Function("IsPlaying", &Tween::IsPlaying)
        .Function("IsInitialized", &Tween::IsInitialized)
        .Function("IsComplete", &Tween::IsComplete)
        .Function("IsActive", &Tween::IsActive)
        .Function("Duration", [](Tween& tween) { return tween.Duration(); })
        .Function("Duration", &Tween::Duration)
        .Function("Delay", &Tween::Delay)
        .Function("PlayForward", &Tween::PlayForward)
        .Function("PlayBackwards", &Tween::PlayBackwards)
        .Function("Play", &Tween::Play)
        .Function("Pause", &Tween::Pause)
        .Function("Flip", &Tween::Flip)
        .Variable("timeScale", &Tween::timeScale)
        .Variable(
            "id", [](Tween& tween) { return FromId(tween.GetId()); }, [](Tween& tween, const Any& id) { tween.SetId(ToId(id)); })
        .Variable("target", &Tween::GetTarget, &Tween::SetTarget);
    WithDefaults<&One<&Tween::Rewind, bool>, true>::Add(type, "Rewind");
    WithDefaults<&One<&Tween::Restart, bool, float>, true, -1.0f>::Add(type, "Restart");
    WithDefaults<&One<&Tween::Kill, bool>, false>::Add(type, "Kill");
    WithDefaults<&One<&Tween::Goto, float, bool>, false>::Add(type, "Goto");
    WithDefaults<&One<&Tween::Complete, bool>, false>::Add(type, "Complete");
}
EXPOSE(ClassTable, Tween)

static void Bind(ClassTable<Tweener>& type) {
    BindChain(type);
    WithDefaults<&Chained<Tweener, &Tweener::From, bool>, false>::Add(type, "From");
}
EXPOSE(ClassTable, Tweener)

static void Bind(ClassTable<FloatTweener>& type) {
    type.Variable("startValue", &FloatTweener::startValue)
        .Variable("endValue", &FloatTweener::endValue)
        .Variable("getter", &FloatTweener::getter)
        .Variable("setter", &FloatTweener::setter);
}
EXPOSE(ClassTable, FloatTweener, "Tweening.Core.TweenerCore<float,float,FloatOptions>")

static void Bind(ClassTable<Sequence>& type) {
    BindChain(type);
    type.Function("InsertCallback", &Chained<Sequence, &Sequence::InsertCallback, double, TweenCallback<>>)
        .Function("PrependCallback", &Chained<Sequence, &Sequence::PrependCallback, TweenCallback<>>)
        .Function("AppendCallback", &Chained<Sequence, &Sequence::AppendCallback, TweenCallback<>>)
        .Function("PrependInterval", &Chained<Sequence, &Sequence::PrependInterval, float>)
        .Function("AppendInterval", &Chained<Sequence, &Sequence::AppendInterval, float>)
        .Function("Insert",
                  [](Sequence& sequence, double at, Tween& tween) {
                      sequence.Insert(at, tween);
                      return &sequence;
                  })
        .Function("Join",
                  [](Sequence& sequence, Tween& tween) {
                      sequence.Join(tween);
                      return &sequence;
                  })
        .Function("Append", [](Sequence& sequence, Tween& tween) {
            sequence.Append(tween);
            return &sequence;
        });
}
EXPOSE(ClassTable, Sequence)

template <class T> static Ref<Tweener> To(const DOGetter<T>& getter, const DOSetter<T>& setter, const T& end, float seconds) {
    return TweenSystem::To<T>(getter, setter, end, seconds);
}
static Ref<Tweener> Turn(const DOGetter<Quaternion>& getter, const DOSetter<Quaternion>& setter, const Vector3& degrees, float seconds) {
    return TweenSystem::To<Quaternion>(getter, setter, Quaternion::Euler(degrees), seconds);
}
static Ref<Tweener> Shake(const DOGetter<Vector3>& getter, const DOSetter<Vector3>& setter, float seconds, float strength, int vibrato,
                          float randomness, bool ignoreZ, bool fadeOut) {
    return TweenSystem::Shake(getter, setter, seconds, {Vector3::one * strength, vibrato, randomness, ignoreZ, fadeOut});
}

static void Bind(ClassTable<TweenSystem>& type) {
    type.Function("Init", [](const std::vector<Any>&) {}) // it needs no preparation
        .Function("Clear", &TweenSystem::Clear)
        // The first overload that fits is called. Plain functions can read and write any kind of value, delegates only their own.
        .Function("To", &To<float>)
        .Function("To", &To<Vector3>)
        .Function("To", &To<Vector2>)
        .Function("To", &To<Vector4>)
        .Function("To", &To<Color>)
        .Function("To", &To<std::string>)
        .Function("To", &To<Rect>)
        .Function("To", &To<RectOffset>)
        .Function("To", &Turn)
        .Function("To", &To<double>)
        .Function("To", &To<int32_t>)
        .Function("To", &To<uint32_t>)
        .Function("To", &To<int64_t>)
        .Function("To", &To<uint64_t>)
        .Function<Ref<FloatTweener>(DOSetter<float>, float, float, float)>("To", &TweenSystem::To)
        .Function("ToAlpha", &TweenSystem::ToAlpha)
        .Function("Sequence", &TweenSystem::MakeSequence)
        .Function("Flip", &All<&Tween::Flip>)
        .Function("Pause", &All<&Tween::Pause>)
        .Function("Play", &All<&Tween::Play>)
        .Function("PlayBackwards", &All<&Tween::PlayBackwards>)
        .Function("PlayForward", &All<&Tween::PlayForward>)
        .Constructor<>()
        .Static("Version", [] { return std::string("1.0"); })
        .Static("timeScale", &TweenSystem::timeScale);
    WithDefaults<&Shake, 3.0f, 10, 90.0f, true, true>::Add(type, "Shake");
    WithDefaults<&All<&Tween::Complete, bool>, false>::Add(type, "Complete");
    WithDefaults<&All<&Tween::Goto, float, bool>, false>::Add(type, "Goto");
    WithDefaults<&All<&Tween::Kill, bool>, false>::Add(type, "Kill");
    WithDefaults<&All<&Tween::Restart, bool, float>, true, -1.0f>::Add(type, "Restart");
    WithDefaults<&All<&Tween::Rewind, bool>, true>::Add(type, "Rewind");
}
EXPOSE(ClassTable, TweenSystem, "Tweening.TweenSystem")

EXPOSE_DELEGATE("Tweening.TweenCallback", TweenCallback<>)
EXPOSE_DELEGATE("Tweening.TweenCallback_int", TweenCallback<int>)
EXPOSE_DELEGATE("Tweening.EaseFunction", EaseFunction)

#define EXPOSE_ACCESS(Name, T)                                                                                                             \
    EXPOSE_DELEGATE("Tweening.Core.DOGetter_" Name, DOGetter<T>)                                                                           \
    EXPOSE_DELEGATE("Tweening.Core.DOSetter_" Name, DOSetter<T>)
EXPOSE_ACCESS("float", float)
EXPOSE_ACCESS("double", double)
EXPOSE_ACCESS("int", int32_t)
EXPOSE_ACCESS("uint", uint32_t)
EXPOSE_ACCESS("long", int64_t)
EXPOSE_ACCESS("ulong", uint64_t)
EXPOSE_ACCESS("string", std::string)
EXPOSE_ACCESS("Vector2", Vector2)
EXPOSE_ACCESS("Vector3", Vector3)
EXPOSE_ACCESS("Vector4", Vector4)
EXPOSE_ACCESS("Quaternion", Quaternion)
EXPOSE_ACCESS("Color", Color)
EXPOSE_ACCESS("Rect", Rect)
EXPOSE_ACCESS("RectOffset", RectOffset)
#undef EXPOSE_ACCESS

EXPOSE_ENUM("Tweening.LoopType", LoopType)

EXPOSE_ENUM("Tweening.UpdateType", UpdateType)

EXPOSE_ENUM("Tweening.Ease", Ease)

} // namespace Client::TweenTables
