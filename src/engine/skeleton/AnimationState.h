#pragma once

#include "engine/skeleton/TrackEntry.h"

#include <deque>

namespace Skeleton {

// What a figure plays: an animation on each track, higher ones over lower ones. A new animation blends in over the one before it.
class AnimationState : public Sys::Object, public TrackEvents {
    ENGINE_TYPE(AnimationState, Sys::Object)

public:
    float TimeScale = 1;

    explicit AnimationState(SkeletonDataAsset* data) : data(data) {}
    SkeletonDataAsset* GetData() const { return data.Get(); }

    Ref<TrackEntry> SetAnimation(int track, const std::string& name, bool loop); // raises if there is none of that name
    Ref<TrackEntry> SetEmptyAnimation(int track, float mixSeconds);              // leads back to the lower tracks, or to rest
    void Update(float seconds);
    void Apply(Figure& figure); // and calls the listeners for what has happened since

    // These two are for one frame, in which new animations show their start.
    void UpdateFrame(float seconds);
    void ShowOn(Pose& pose); // calls no listeners
    void DropCalls();

    void Release(); // for its owner, who ends: drops calls and listeners

private:
    struct Track {
        int number;
        std::vector<Ref<TrackEntry>> entries; // the last one is set, those before are on their way out
    };
    // A call that a listener of an entry, or of this state, is about to get.
    struct Call {
        Ref<TrackEntry> entry;
        TrackEvents* listener;
        TrackEntryDelegate TrackEvents::*what;
        Ref<::Skeleton::Event> event; // null for other calls
    };

    const Ref<SkeletonDataAsset> data;
    std::vector<Track> tracks; // by number
    std::deque<Call> calls;
    size_t due = 0; // calls that `Apply` has still to make
    bool hasWarned = false;
    Pose below, next; // while poses are made

    Ref<TrackEntry> Set(int track, const Ref<TrackEntry>& entry);
    void Move(double seconds, bool showsStarts);
    void NoteEvents(const Ref<TrackEntry>& entry);
    void Note(const Ref<TrackEntry>& entry, TrackEntryDelegate TrackEvents::*what, const Ref<::Skeleton::Event>& event = nullptr);
    void DropPassed(Track& track);
    void EndEntry(const Ref<TrackEntry>& entry);
};

} // namespace Skeleton
