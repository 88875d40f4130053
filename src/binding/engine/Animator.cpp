#include "engine/animation/Animator.h"
#include "binding/Defaults.h"
#include "engine/object/Actions.h"
#include "script/Function.h"

// Scripts name states and parameters by their text or by its hash.
template <> struct Script::Conversion<Engine::AnimatorName> {
    static constexpr Parameter parameter{Kind::Any};
    static Engine::AnimatorName Read(lua_State* state, int at, const Parameter&) {
        if (Fits(state, at, {Kind::Number})) return ReadInt(state, at);
        return ReadText(state, at);
    }
};

// { time = 0.3, functionName = "OnStep", floatParameter = 1 }
template <> struct Script::Conversion<Engine::AnimationEvent> {
    static constexpr Parameter parameter{Kind::Table};
    static Engine::AnimationEvent Read(lua_State* state, int at, const Parameter&) {
        const Table event(ReadReference(state, at, Kind::Table));
        return {event.Get<float>("time"), event.Get<std::string>("functionName"),
                event.Get<std::optional<float>>("floatParameter").value_or(0)};
    }
};

namespace Client {

static void Bind(ClassTable<AnimationClip>& type) {
    type.Function("AddEvent", &AnimationClip::AddEvent)
        .Constructor<>()
        .Fields("frameRate")
        .ReadOnly("length", [](AnimationClip& clip) { return clip.length; })
        .ReadOnly("empty", &AnimationClip::IsEmpty);
}
EXPOSE(ClassTable, AnimationClip)
EXPOSE_ENUM_VALUES("Engine.WrapMode", WrapMode, Loop, PingPong, Default, Clamp)

// Layer and time may be left out.
struct AnimatorCalls {
    static constexpr float noTime = -std::numeric_limits<float>::infinity();

    template <void (Animator::*Method)(const AnimatorName&, int, std::optional<float>)>
    static void Play(Animator& animator, const AnimatorName& state, int layer, float time) {
        (animator.*Method)(state, layer, time == noTime ? std::nullopt : std::optional(time));
    }
    template <void (Animator::*Method)(const AnimatorName&, float, int, std::optional<float>)>
    static void Fade(Animator& animator, const AnimatorName& state, float duration, int layer, float time) {
        (animator.*Method)(state, duration, layer, time == noTime ? std::nullopt : std::optional(time));
    }
};

static void Bind(ClassTable<Animator>& type) {
    using Calls = AnimatorCalls;
    type.Function("GetFloat", &Animator::GetFloat)
        .Function("SetFloat", &Animator::SetFloat)
        .Function("GetBool", &Animator::GetBool)
        .Function("SetBool", &Animator::SetBool)
        .Function("GetInteger", &Animator::GetInteger)
        .Function("SetInteger", &Animator::SetInteger)
        .Function("SetTrigger", &Animator::SetTrigger)
        .Function("ResetTrigger", &Animator::ResetTrigger)
        .Function("SetLayerWeight", &Animator::SetLayerWeight)
        .Function("GetCurrentAnimatorStateInfo", &Animator::GetCurrentAnimatorStateInfo);
    WithDefaults<&Calls::Fade<&Animator::CrossFadeInFixedTime>, -1, Calls::noTime>::Add(type, "CrossFadeInFixedTime");
    WithDefaults<&Calls::Fade<&Animator::CrossFade>, -1, Calls::noTime>::Add(type, "CrossFade");
    WithDefaults<&Calls::Play<&Animator::Play>, -1, Calls::noTime>::Add(type, "Play");
    type.Function("SetTarget", &Animator::SetTarget)
        .Function("HasState", &Animator::HasState)
        .Function("StringToHash", &Animator::StringToHash)
        .Function("Update", &Animator::Update)
        .NoConstructor()
        .ReadOnly("deltaPosition", &Animator::GetDeltaPosition)
        .ReadOnly("velocity", &Animator::GetVelocity)
        .ReadOnly("parameters", &Animator::GetParameters)
        .ReadOnly("targetRotation", &Animator::GetTargetRotation)
        .Fields("updateMode speed cullingMode")
        .Variable("runtimeAnimatorController", &Animator::GetController, &Animator::SetController)
        .Variable("avatar", &Animator::avatar);
}
EXPOSE(ClassTable, Animator)
EXPOSE_ENUM_VALUES("Engine.AnimatorCullingMode", AnimatorCullingMode, AlwaysAnimate, CullCompletely)
EXPOSE_ENUM("Engine.AnimatorUpdateMode", AnimatorUpdateMode)

static void Bind(ClassTable<AnimatorStateInfo>& type) {
    type.Function("IsName", &AnimatorStateInfo::IsName)
        .Constructor<>()
        .ReadOnly("normalizedTime", &AnimatorStateInfo::normalizedTime)
        .ReadOnly("length", &AnimatorStateInfo::length)
        .ReadOnly("speed", &AnimatorStateInfo::speed)
        .ReadOnly("loop", &AnimatorStateInfo::loop);
}
EXPOSE(ClassTable, AnimatorStateInfo, "Engine.AnimatorStateInfo")
EXPOSE_DELEGATE("Sys.Action_string_AnimatorStateInfo", Sys::Action<std::string, AnimatorStateInfo>)

static void Bind(ClassTable<RuntimeAnimatorController>&) {}
EXPOSE(ClassTable, RuntimeAnimatorController)

static void Bind(ClassTable<StateMachineBehaviour>&) {}
EXPOSE(ClassTable, StateMachineBehaviour)

} // namespace Client
