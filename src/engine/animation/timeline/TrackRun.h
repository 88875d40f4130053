#pragma once

#include "engine/animation/Animator.h"
#include "engine/animation/PoseSum.h"
#include "engine/animation/timeline/TimelineAsset.h"

namespace Engine::Playables {

// Plays an animation track, with those below it, on one figure. The figure's controller stands still meanwhile.
class TrackRun {
public:
    // `former` is a run that moved the same figure, and knows where it stood at the start; or null.
    TrackRun(std::vector<Ref<AnimationTrack>> tracks, Animator& animator, const TrackRun* former);
    ~TrackRun();
    TrackRun(const TrackRun&) = delete;

    const WeakRef<Animator>& GetAnimator() const { return animator; }
    void Show(double time);

    struct Event {
        double at;
        Ref<AnimationClip> clip;
        size_t number;
    };
    // Adds the events of all clips after the first and up to the second time, in no order.
    void FindEvents(double from, double to, std::vector<Event>& found) const;

private:
    struct RootPose {
        Vector3 position;
        Quaternion rotation;

        RootPose operator*(const RootPose& inner) const { return {position + rotation * inner.position, rotation * inner.rotation}; }
    };
    const std::vector<Ref<AnimationTrack>> tracks;
    const WeakRef<Animator> animator;
    std::shared_ptr<const RigColumns> columns;
    std::vector<std::vector<uint8_t>> masks; // by track
    bool putsObject;                         // not only what is below it
    RootPose start;
    Rig rig;
    Rig::Pose before; // what the figure showed when the run began
    Rig::Pose rest;   // what clips lack

    void Bind();
    bool Add(const AnimationTrack& track, double time, PoseSum& sum) const;
    void Sample(const AnimationTrack& track, const TimelineClip& clip, double time, Rig::Pose& pose) const;
};

} // namespace Engine::Playables
