/*
 * Plays a timeline on the animators and signal receivers bound to its tracks. `Play` builds a
 * graph of the tracks that aren't muted; `Pose` then moves the time, shows the figures and
 * collects the events and signals passed on the way. `MakeCalls` makes these calls afterwards, as
 * they may change or destroy the director. The graph exists from `Play` until the end, also while
 * paused, and whatever sets the time drops the calls that still wait.
 */
#include "engine/animation/timeline/PlayableDirector.h"

#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"

#include <algorithm>

namespace Engine::Playables {

void PlayableDirector::AuthoredBinding::Describe(TypeBuilder<AuthoredBinding>& type) {
    type.Field("track", &AuthoredBinding::track).Field("animator", &AuthoredBinding::animator);
}

ENGINE_DESCRIBE(PlayableDirector) {
    type.Field("playableAsset", &PlayableDirector::playableAsset)
        .Field("bindings", &PlayableDirector::authoredBindings)
        .Field("playOnAwake", &PlayableDirector::playOnAwake)
        .Field("wrapMode", &PlayableDirector::wrapMode)
        .Field("initialTime", &PlayableDirector::initialTime)
        .Field("timeUpdateMode", &PlayableDirector::timeUpdateMode)
        .Method("Play", &PlayableDirector::Play)
        .Method("Pause", &PlayableDirector::Pause)
        .Method("Resume", &PlayableDirector::Resume)
        .Method("Stop", &PlayableDirector::Stop);
}

// What plays.

void PlayableDirector::Play() {
    // With a graph this only goes on after a pause, at the same time.
    if (!graph) {
        if (!playableAsset) return;
        if (!IsActiveAndEnabled()) return Debug::LogWarning("[PlayableDirector]Play, " + GetName() + " is switched off", this);
        // A time that was set before playing takes precedence over the initial one.
        if (time == 0) SetTime(initialTime);
        Build();
        // Makes the first `Advance` stay at the start time and include the calls that lie exactly
        // on it.
        isNew = true;
        // It poses after all earlier plays, which may have the same figures. One that has not woken yet enters there as it does.
        if (IsCreated()) {
            AnimationSystem::Remove(*this);
            AnimationSystem::Add(*this, *this, AnimationSystem::Order::Timelines);
        }
    }
    state = PlayState::Playing;
}

void PlayableDirector::Resume() {
    if (graph) state = PlayState::Playing;
}

void PlayableDirector::Stop() {
    if (!graph) return;
    // Ends before it tells, so that a listener finds the director stopped and may play it again.
    End();
    Raise(stopped, this);
}

void PlayableDirector::End() {
    graph = nullptr;
    state = PlayState::Paused;
    SetTime(0);
}

void PlayableDirector::RebuildGraph() {
    if (graph) Build();
}

void PlayableDirector::SetTime(double seconds) {
    // Negative numbers and NaN become 0.
    time = seconds > 0 ? std::min(seconds, 1e9) : 0;
    // The waiting calls belong to the stretch before the jump.
    ForgetCalls();
}

double PlayableDirector::GetDuration() const { return graph ? graph->duration : playableAsset ? playableAsset->GetDuration() : 0; }

void PlayableDirector::OnEnable() {
    if (playOnAwake) Play();
}

void PlayableDirector::OnDisable() {
    if (!graph) return;
    End();
    // `stopped` is not raised in the middle of switching off; `MakeCalls` does it later.
    owesStop = true;
}

// What it plays on.

void PlayableDirector::SetGenericBinding(const TrackAsset& track, Object* object) {
    const auto known = std::ranges::find(bindings, &track, [](const Binding& binding) { return binding.track.Get(); });
    if (known == bindings.end())
        bindings.push_back({&track, object});
    else
        known->object = object;
}

Object* PlayableDirector::GetGenericBinding(const TrackAsset& track) const {
    for (const Binding& binding : bindings)
        if (binding.track == &track) return binding.object.Get();
    return GetAuthoredBinding(track);
}

Animator* PlayableDirector::GetAuthoredBinding(const TrackAsset& track) const {
    for (const AuthoredBinding& binding : authoredBindings)
        if (binding.track == track.name) return binding.animator.Get();
    return nullptr;
}

// A graph that is already built keeps its tracks; the change shows after `RebuildGraph`.
void PlayableDirector::SetMuted(const TrackAsset& track, bool isMuted) {
    std::erase_if(mutes, [&](const Mute& mute) { return mute.track == &track; });
    mutes.push_back({&track, isMuted});
}

bool PlayableDirector::IsMuted(const TrackAsset& track) const {
    const auto known = std::ranges::find(mutes, &track, [](const Mute& mute) { return mute.track.Get(); });
    return known == mutes.end() ? track.muted : known->isMuted;
}

void PlayableDirector::Build() {
    // The former graph lives until the end of this method, so that each new run can be given the
    // old one of the same animator. Time and state stay as they are.
    const std::unique_ptr<Graph> former = std::exchange(graph, std::make_unique<Graph>());
    graph->timeline = playableAsset;
    if (!playableAsset) return;
    graph->duration = playableAsset->GetDuration();
    for (const Ref<TrackAsset>& root : playableAsset->rootTracks)
        if (root) Add(*root, former.get());
}

void PlayableDirector::Add(TrackAsset& root, const Graph* former) {
    std::vector<Ref<TrackAsset>> played;
    std::vector<Ref<AnimationTrack>> moving;
    FindPlayed(root, played);
    for (const Ref<TrackAsset>& track : played) {
        if (auto* animation = Cast<AnimationTrack>(track.Get())) moving.push_back(animation);
        auto* signals = Cast<SignalTrack>(track.Get());
        if (!signals) continue;
        auto* receiver = Bound<SignalReceiver>(*signals);
        // Without a receiver of its own, a signal track uses the one beside the director.
        graph->signals.push_back({signals, receiver ? receiver : GetComponent<SignalReceiver>()});
    }
    // Asked only if something moves, because `Bound` may add an animator to the scene object. All
    // animation tracks below one root share the root's binding and become a single run.
    auto* animator = moving.empty() ? nullptr : Bound<Animator>(root);
    if (!animator) return;
    const TrackRun* formerRun = nullptr;
    if (former)
        for (const auto& run : former->figures)
            if (run->GetAnimator() == animator) formerRun = run.get();
    graph->figures.push_back(std::make_unique<TrackRun>(std::move(moving), *animator, formerRun));
}

// Adds the track and all below it in their order, without muted ones.
void PlayableDirector::FindPlayed(TrackAsset& track, std::vector<Ref<TrackAsset>>& found) const {
    // Leaves out the children too, whatever their own setting is.
    if (IsMuted(track)) return;
    found.push_back(&track);
    for (const Ref<TrackAsset>& child : track.children)
        if (child) FindPlayed(*child, found);
}

// A bound scene object gets the component if it lacks it; any other object has to be of the type
// itself, or the result is null.
template <class T> T* PlayableDirector::Bound(const TrackAsset& track) const {
    Object* object = GetGenericBinding(track);
    auto* sceneObject = Cast<SceneObject>(object);
    return sceneObject ? sceneObject->GetOrAddComponent<T>() : Cast<T>(object);
}

// A frame.

bool PlayableDirector::IsOver() const {
    // Nothing is over before its first evaluation, so even a timeline without length is shown
    // once.
    if (!graph || isNew) return false;
    const bool hasEnd = wrapMode != DirectorWrapMode::Hold && wrapMode != DirectorWrapMode::Loop;
    return !graph->timeline || (hasEnd && time >= graph->duration);
}

bool PlayableDirector::Pose(AnimatorUpdateMode step) {
    if (step != AnimatorUpdateMode::Normal) return false;
    if (graph) {
        if (state == PlayState::Playing) Advance();
        // Figures are shown while paused as well, at the time that stands.
        for (const auto& figure : graph->figures) figure->Show(time);
    }
    // Tells whether `MakeCalls` has something to do.
    return owesStop || (state == PlayState::Playing && (!calls.empty() || IsOver()));
}

void PlayableDirector::Advance() {
    // `FindCalls` leaves out the start of its range, so a range that is to include a moment begins
    // at the number just below it.
    constexpr auto before = [](double moment) { return std::nextafter(moment, -1.0); };
    const double from = isNew ? before(time) : time, duration = graph->duration;
    double step = timeUpdateMode == DirectorUpdateMode::UnscaledGameTime ? Time::GetUnscaledDeltaTime() : Time::GetDeltaTime();
    if (isNew || timeUpdateMode == DirectorUpdateMode::Manual) step = 0;
    isNew = false;
    time += step;
    if (time < duration || wrapMode != DirectorWrapMode::Loop || duration <= 0) {
        // Held at the end, the range is empty from the second time on, and the last calls don't
        // repeat.
        time = std::min(time, duration);
        return FindCalls(from, time);
    }
    // With a duration of 2, a step of 0.3 from 1.9 ends at 0.2: first come the calls after 1.9 up
    // to 2, then those from 0 to 0.2. A step of 5 from 1.5 ends at 0.5, but the second range goes
    // to 1.5, which covers the whole timeline once.
    time = std::fmod(time, duration);
    FindCalls(from, duration);
    FindCalls(before(0), step < duration ? time : from); // each once at most
}

void PlayableDirector::FindCalls(double from, double to) {
    static std::vector<TrackRun::Event> events;
    // Only what this call adds is sorted. After a loop, a moment at 0.1 has to stay behind one at
    // 1.95 from the round before.
    const auto first = static_cast<ptrdiff_t>(calls.size());
    for (const auto& figure : graph->figures) {
        figure->FindEvents(from, to, events);
        // The running number settles ties, as `std::sort` doesn't keep the order of equals:
        // figures come before signals.
        for (const TrackRun::Event& event : events) calls.push_back({event.at, calls.size(), figure->GetAnimator(), event, nullptr, {}});
        events.clear();
    }
    for (const auto& [track, receiver] : graph->signals) {
        if (!track) continue;
        for (const auto& [at, signal] : track->markers)
            if (at > from && at <= to) calls.push_back({at, calls.size(), nullptr, {}, receiver, signal});
    }
    std::sort(calls.begin() + first, calls.end(),
              [](const Call& a, const Call& b) { return std::pair(a.at, a.number) < std::pair(b.at, b.number); });
}

void PlayableDirector::ForgetCalls() {
    calls.clear();
    nextCall = 0;
}

// Any call may pause, stop or end this, or set another time.
void PlayableDirector::MakeCalls() {
    // A listener or call may destroy the director, so `self` is checked before any member is
    // touched again.
    const WeakRef<PlayableDirector> self(this);
    // The mark is cleared first, so that a stop that comes up during the call is not lost.
    if (std::exchange(owesStop, false)) Raise(stopped, this);
    while (self && state == PlayState::Playing && nextCall < calls.size()) {
        // Taken out of the list beforehand, because the call may set the time and thereby clear
        // the list.
        const Call call = std::move(calls[nextCall++]);
        Make(call);
    }
    // After a pause the remaining calls stay, and `nextCall` marks where to go on.
    if (!self || state != PlayState::Playing) return;
    ForgetCalls();
    if (IsOver()) Stop();
}

// `FindCalls` fills in either a receiver or a figure, so at most one of these lines acts.
void PlayableDirector::Make(const Call& call) {
    if (call.receiver) call.receiver->Hear(call.signal);
    if (call.figure && call.event.clip) call.event.clip->CallEvent(call.event.number, *call.figure->sceneObject);
}

} // namespace Engine::Playables
