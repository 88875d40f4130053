#pragma once

#include "engine/animation/timeline/SignalReceiver.h"
#include "engine/animation/timeline/TrackRun.h"
#include "engine/object/Actions.h"

namespace Engine::Playables {

enum class PlayState { Paused = 0, Playing = 1 };
ENGINE_ENUM(PlayState, Paused, Playing)
enum class DirectorWrapMode { Hold = 0, Loop = 1, None = 2 };
ENGINE_ENUM(DirectorWrapMode, Hold, Loop, None)
enum class DirectorUpdateMode { GameTime = 1, UnscaledGameTime = 2, Manual = 3 };
ENGINE_ENUM(DirectorUpdateMode, GameTime, UnscaledGameTime, Manual)

// Plays a timeline. Which figures its tracks move, and what is muted, is settled when it is built: by a play that begins, or by
// `RebuildGraph`.
class PlayableDirector : public Behaviour, private AnimationPlayer {
    ENGINE_TYPE(PlayableDirector, Behaviour)

public:
    Ref<TimelineAsset> playableAsset;
    double initialTime = 0;
    bool playOnAwake = true; // whenever this is switched on
    DirectorWrapMode wrapMode = DirectorWrapMode::None;
    DirectorUpdateMode timeUpdateMode = DirectorUpdateMode::GameTime;
    Sys::Action<PlayableDirector*> stopped; // also by its end, which `Hold` and `Loop` don't have

    // Begins at `time`, or at `initialTime` if that is 0. Goes on after a pause.
    void Play();
    void Pause() { state = PlayState::Paused; } // and keeps its pose
    void Resume();
    void Stop();
    void RebuildGraph();
    PlayState GetState() const { return state; }
    bool IsStopped() const { return !graph; } // and not merely paused
    double GetTime() const { return time; }
    void SetTime(double seconds); // raises no events for what lies between
    double GetDuration() const;

    // The target of a track: an `Animator` or `SignalReceiver`, or an object, which gets one if it has none. Signals of a track without a
    // target go to the receiver of this object.
    void SetGenericBinding(const TrackAsset& track, Object* object);
    Object* GetGenericBinding(const TrackAsset& track) const;
    Animator* GetAuthoredBinding(const TrackAsset& track) const;
    void ClearGenericBinding(const TrackAsset& track) { SetGenericBinding(track, nullptr); }

    // Holds for this player alone and overrides the timeline.
    void SetMuted(const TrackAsset& track, bool isMuted);
    bool IsMuted(const TrackAsset& track) const;
    void ForgetMutes() { mutes.clear(); }

private:
    struct AuthoredBinding {
        std::string track; // its name
        Ref<Animator> animator;

        static void Describe(TypeBuilder<AuthoredBinding>& type);
    };
    struct Binding {
        WeakRef<const TrackAsset> track;
        WeakRef<Object> object;
    };
    struct Mute {
        WeakRef<const TrackAsset> track;
        bool isMuted;
    };
    struct Signals {
        Ref<SignalTrack> track;
        WeakRef<SignalReceiver> receiver;
    };
    // What is played, bound to its objects.
    struct Graph {
        Ref<TimelineAsset> timeline;
        double duration = 0;
        std::vector<std::unique_ptr<TrackRun>> figures;
        std::vector<Signals> signals;
    };
    // An event of a clip, or a signal.
    struct Call {
        double at;
        size_t number; // among those that were found together
        WeakRef<Animator> figure;
        TrackRun::Event event;
        WeakRef<SignalReceiver> receiver;
        std::string signal;
    };
    std::vector<AuthoredBinding> authoredBindings;
    std::vector<Binding> bindings; // these override the authored ones
    std::vector<Mute> mutes;
    std::unique_ptr<Graph> graph; // null while stopped
    PlayState state = PlayState::Paused;
    double time = 0;
    bool isNew = false;      // has shown nothing yet
    bool owesStop = false;   // was switched off, and `stopped` has not been raised yet
    std::vector<Call> calls; // that time has passed; a pause holds them up
    size_t nextCall = 0;

    void Build();
    void Add(TrackAsset& root, const Graph* former);
    void FindPlayed(TrackAsset& track, std::vector<Ref<TrackAsset>>& found) const;
    template <class T> T* Bound(const TrackAsset& track) const;
    void End();
    bool IsOver() const;

    bool Pose(AnimatorUpdateMode step) override;
    void Advance();
    void FindCalls(double from, double to);
    void ForgetCalls();
    void MakeCalls() override;
    static void Make(const Call& call);

    void OnCreate() override { AnimationSystem::Add(*this, *this, AnimationSystem::Order::Timelines); }
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override { AnimationSystem::Remove(*this); }
};

} // namespace Engine::Playables
