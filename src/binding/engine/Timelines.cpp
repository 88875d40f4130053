/*
 * Opens legacy-style animation and timeline playback to scripts. An Animation is played by clip
 * name, and its states can be looked up by name or enumerated, after which a script adjusts
 * weight, time or speed on the AnimationState itself. PlayableDirector is separate from these and
 * has its own play controls and a `stopped` event.
 */
#include "binding/Defaults.h"
#include "engine/animation/Animation.h"
#include "engine/animation/timeline/PlayableDirector.h"

namespace Client {

// Scripts may leave out names, seconds and weights.
struct AnimationCalls {
    // A plain static function has one clear address and ends in the parameters that may be left
    // out, which is the shape WithDefaults works with.
    static void CrossFade(Animation& animation, const std::string& name, float seconds) { animation.CrossFade(name, seconds); }
    // The order matters for the defaults: weight comes before seconds, so a script that gives
    // seconds must give the weight too.
    static void Blend(Animation& animation, const std::string& name, float weight, float seconds) {
        animation.Blend(name, weight, seconds);
    }
};

// Indexing an Animation with a name returns what Find returns for it, while GetEnumerator walks
// over all its states. The forms without a name choose their overload by signature; the named ones
// are lambdas that pass the name on.
static void Bind(ClassTable<Animation>& type) {
    type.Function<void()>("Stop", &Animation::Stop)
        .Function("Stop", [](Animation& animation, const std::string& name) { animation.Stop(name); })
        .Function<void()>("Rewind", &Animation::Rewind)
        .Function("Rewind", [](Animation& animation, const std::string& name) { animation.Rewind(name); })
        .Function("IsPlaying", [](Animation& animation, const std::string& name) { return animation.IsPlaying(name); })
        .Index([](Animation& animation, const std::string& name) { return animation.Find(name); })
        .Function<bool()>("Play", &Animation::Play)
        .Function("Play", [](Animation& animation, const std::string& name) { return animation.Play(name); })
        .Function("GetEnumerator", [](Animation& animation) { return Script::Enumerate(animation.GetStates()); })
        .NoConstructor()
        .Variable("clip", &Animation::GetClip, &Animation::SetClip)
        .ReadOnly("isPlaying", [](Animation& animation) { return animation.IsPlaying(); });
    // CrossFade("run") becomes CrossFade("run", 0.3f).
    WithDefaults<&AnimationCalls::CrossFade, 0.3f>::Add(type, "CrossFade");
    // Blend("run") uses weight 1 and 0.3 seconds, while Blend("run", 0.5) changes the weight and
    // keeps the 0.3 seconds.
    WithDefaults<&AnimationCalls::Blend, 1.0f, 0.3f>::Add(type, "Blend");
}
EXPOSE(ClassTable, Animation)

static void Bind(ClassTable<TrackedReference>& type) {
    // Equality means being the same object: addresses are compared, not contents, so a null
    // argument simply gives false.
    type.Function("Equals", [](TrackedReference& one, Sys::Object* other) { return &one == other; })
        .Function("GetHashCode", &TrackedReference::GetHashCode)
        .Equality();
}
EXPOSE(ClassTable, TrackedReference)

static void Bind(ClassTable<AnimationState>& type) {
    // Most entries write straight into the state's members. `normalizedTime` has accessors
    // instead, since it is not a plain member of its own here.
    type.Constructor<>()
        .Equality()
        .Variable("enabled", &AnimationState::enabled)
        .Variable("weight", &AnimationState::weight)
        .Variable("time", &AnimationState::time)
        .Variable("normalizedTime", &AnimationState::GetNormalizedTime, &AnimationState::SetNormalizedTime)
        .Variable("speed", &AnimationState::speed)
        .ReadOnly("length", &AnimationState::GetLength)
        .Variable("layer", &AnimationState::layer)
        .ReadOnly("clip", &AnimationState::clip)
        .Variable("name", &AnimationState::name);
}
EXPOSE(ClassTable, AnimationState)

// Scripts know these types, though no function takes them.
enum class AnimationBlendMode { Blend = 0, Additive = 1 };
ENGINE_ENUM(AnimationBlendMode, Blend, Additive)
EXPOSE_ENUM("Engine.AnimationBlendMode", AnimationBlendMode)
enum class PlayMode {};
// The enum has no named values, so only the type name is given.
ENGINE_ENUM(PlayMode)
EXPOSE_ENUM("Engine.PlayMode", PlayMode)
enum class QueueMode {};
ENGINE_ENUM(QueueMode)
EXPOSE_ENUM("Engine.QueueMode", QueueMode)

using Playables::PlayableDirector;
using Playables::PlayState;

static void Bind(ClassTable<PlayableDirector>& type) {
    // State and duration can only be read; a script changes the state by calling Play, Pause,
    // Resume or Stop. Assigning `time` goes through SetTime.
    type.Function("Play", &PlayableDirector::Play)
        .Function("Stop", &PlayableDirector::Stop)
        .Function("Pause", &PlayableDirector::Pause)
        .Function("Resume", &PlayableDirector::Resume)
        .NoConstructor()
        .ReadOnly("state", &PlayableDirector::GetState)
        .Fields("playOnAwake")
        .Variable("time", &PlayableDirector::GetTime, &PlayableDirector::SetTime)
        .ReadOnly("duration", &PlayableDirector::GetDuration)
        .Event("stopped", &PlayableDirector::stopped);
}
EXPOSE(ClassTable, PlayableDirector)
EXPOSE_ENUM_VALUES("Engine.Playables.PlayState", PlayState, Playing)
EXPOSE_DELEGATE("Sys.Action_Playables_PlayableDirector", Sys::Action<PlayableDirector*>)

} // namespace Client
