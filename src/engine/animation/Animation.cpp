/*
 * Plays clips on an object through one state for each clip, which holds time, weight and fade. In
 * a normal step `Pose` moves the states on, queues the events they passed in `calls`, mixes the
 * enabled states layer by layer into one pose and stops those that are over. `MakeCalls` calls the
 * queued events later, when the other players have posed too. Being switched on registers it with
 * `AnimationSystem`, being switched off removes it.
 */
#include "engine/animation/Animation.h"

#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"

#include <algorithm>

namespace Engine {

ENGINE_DESCRIBE(Animation) {
    type.Field("clip", &Animation::clip)
        .Field("clips", &Animation::clips)
        .Field("playAutomatically", &Animation::playAutomatically)
        .AfterRestore<&Animation::MakeStates>();
    AfterCopy<Animation, &Animation::TakeOver>();
}

// Adds what is missing and removes nothing, so running states and pointers from `Find` survive a
// change of the default clip. A clip listed twice gets one state.
void Animation::MakeStates() {
    if (clip && !std::ranges::count(clips, clip)) clips.push_back(clip);
    for (const Ref<AnimationClip>& one : clips)
        if (one && std::ranges::none_of(states, [&](const auto& state) { return state->clip == one; }))
            states.push_back(New<AnimationState>(one));
    columns = nullptr;
}

void Animation::SetClip(AnimationClip* value) {
    clip = value;
    MakeStates();
}

AnimationState* Animation::Find(std::string_view name) const {
    const auto found = std::ranges::find_if(states, [name](const auto& state) { return state->name == name; });
    return found == states.end() ? nullptr : found->Get();
}

AnimationState* Animation::Wanted(std::string_view name) const {
    AnimationState* found = Find(name);
    if (!found) Debug::LogWarning("[Animation]" + GetName() + " has no clip \"" + std::string(name) + "\"", this);
    return found;
}

AnimationState* Animation::DefaultState() const {
    const auto found = std::ranges::find_if(states, [this](const auto& state) { return clip && state->clip == clip; });
    return found == states.end() ? nullptr : found->Get();
}

// Doesn't rewind the state: one that is already on goes on from its time. The others in its layer
// go back to 0, while other layers play on.
bool Animation::Play(AnimationState* state) {
    if (!state) return false;
    for (const Ref<AnimationState>& other : states)
        if (other != state && other->layer == state->layer) other->Stop();
    state->Play();
    return true;
}

void Animation::CrossFade(std::string_view name, float seconds) {
    AnimationState* state = Wanted(name);
    if (!state) return;
    // States that are off are left out, as `Fade` would switch them on.
    for (const Ref<AnimationState>& other : states)
        if (other != state && other->layer == state->layer && other->enabled) other->Fade(0, seconds);
    state->Fade(1, seconds);
}

void Animation::Blend(std::string_view name, float weight, float seconds) {
    if (AnimationState* state = Wanted(name)) state->Fade(weight, seconds);
}

void Animation::Stop() {
    for (const Ref<AnimationState>& state : states) state->Stop();
}

void Animation::Stop(std::string_view name) {
    if (AnimationState* state = Wanted(name)) state->Stop();
}

void Animation::Rewind() {
    for (const Ref<AnimationState>& state : states) state->time = 0;
}

void Animation::Rewind(std::string_view name) {
    if (AnimationState* state = Wanted(name)) state->time = 0;
}

bool Animation::IsPlaying() const {
    return std::ranges::any_of(states, [](const auto& state) { return state->enabled; });
}

bool Animation::IsPlaying(std::string_view name) const {
    const AnimationState* state = Find(name);
    return state && state->enabled;
}

void Animation::Sample() {
    if (IsPlaying()) Show();
}

void Animation::OnEnable() {
    AnimationSystem::Add(*this, *this, AnimationSystem::Order::Clips);
    AnimationState* state = playAutomatically ? DefaultState() : nullptr;
    if (!state) return;
    // `Play` keeps the time, so without this the clip would go on from where it stood when this
    // was switched off.
    state->Stop();
    Play(state);
}

bool Animation::Pose(AnimatorUpdateMode step) {
    static std::vector<AnimationClip::Passed> events;
    if (step != AnimatorUpdateMode::Normal) return false;
    for (const Ref<AnimationState>& state : states) {
        state->Advance(Time::GetDeltaTime(), events);
        for (const auto& [at, event] : events) calls.push_back({state->clip, event});
    }
    // Poses before it stops what is over, so that the end still shows: a clip of 1 s that plays
    // once and stands at 1.02 s is posed at 1, then its time returns to 0.
    Sample();
    for (const Ref<AnimationState>& state : states)
        if (state->IsOver()) state->Stop();
    return !calls.empty();
}

void Animation::Show() {
    static std::vector<const AnimationState*> playing; // from the lowest layer up
    static Rig::Pose whole, own;
    static PoseSum layer;
    if (!columns) {
        std::vector<Ref<AnimationClip>> all;
        for (const Ref<AnimationState>& state : states) all.push_back(state->clip);
        columns = std::make_shared<const RigColumns>(all);
    }
    rig.Bind(*transform, columns);
    playing.clear();
    // Inserting behind equal layers keeps the states of one layer together, in the order of
    // `states`.
    for (const Ref<AnimationState>& state : states)
        if (state->enabled && state->clip)
            playing.insert(std::ranges::upper_bound(playing, state->layer, {}, &AnimationState::layer), state.Get());
    if (playing.empty()) return;
    whole = rig.Defaults();
    for (size_t i = 0; i < playing.size(); ++i) {
        const AnimationState& state = *playing[i];
        rig.Sample(*state.clip, state.clip->Wrap(state.time), own);
        layer.Add(own, state.weight);
        // A layer goes over the pose once its last state is added: with layers 0, 0, 1 that is
        // after the second and after the third state.
        if (i + 1 < playing.size() && playing[i + 1]->layer == state.layer) continue;
        layer.PutOver(whole);
        layer.Clear();
    }
    rig.Write(whole);
}

void Animation::MakeCalls() {
    const WeakRef<Animation> self(this);
    for (size_t i = 0; i < calls.size() && sceneObject->IsActiveInHierarchy(); ++i) {
        // The event may end this component, after which no member may be touched. The copy holds
        // the clip until the call returns.
        const Call call = calls[i];
        if (call.clip) call.clip->CallEvent(call.event, *sceneObject);
        if (!self) return;
    }
    calls.clear();
}

} // namespace Engine
