#pragma once

#include "engine/object/Actions.h"
#include "engine/skeleton/Figure.h"

#include <optional>

namespace Skeleton {

class TrackEntry;

// Something that an animation reports at a certain moment.
class Event : public Sys::Object {
    ENGINE_TYPE(Event, Sys::Object)

public:
    const std::string name;

    explicit Event(std::string name) : name(std::move(name)) {}
    std::string ToString() const override { return name; }
};

ENGINE_DELEGATE_FAMILY(TrackEntryDelegate, void, TrackEntry*);
ENGINE_DELEGATE_FAMILY(TrackEntryEventDelegate, void, TrackEntry*, ::Skeleton::Event*);

// The events of one entry, or of all entries of a state.
struct TrackEvents {
    TrackEntryDelegate Start; // as soon as the animation is set
    TrackEntryDelegate End;   // nothing of it is seen any more; then comes `Dispose`
    TrackEntryDelegate Dispose;
    TrackEntryDelegate Complete; // it has come to its end, in a loop each time
    TrackEntryEventDelegate Event;

    void DropListeners() { *this = {}; } // at the end, as they may hold what they listen to
};

// An animation of a skeleton, as scripts compare it.
struct Animation {
    Ref<SkeletonDataAsset> data;
    int place;

    const AnimationData& operator*() const { return data->animations[static_cast<size_t>(place)]; }
    std::string ToString() const { return (**this).name; }
    bool operator==(const Animation& other) const = default;
};

// An animation that plays, or an empty one, which leads back to rest.
class TrackEntry : public Sys::Object, public TrackEvents {
    ENGINE_TYPE(TrackEntry, Sys::Object)

public:
    bool Loop = false;
    float Delay = 0; // seconds until it starts
    float TimeScale = 1;

    const std::optional<Animation>& GetAnimation() const { return animation; }
    float GetTrackTime() const { return static_cast<float>(time); } // since its start, over all rounds
    void SetTrackTime(float seconds);                               // raises no events for what lies in between
    bool IsComplete() const { return time >= GetDuration(); }
    void Reset(); // to a new one, without animation and listeners

private:
    friend class AnimationState;
    std::optional<Animation> animation;
    double time = 0, told = 0; // up to where its events were raised
    bool isAtStart = true;     // events at the very start were not raised yet
    float mixSeconds = 0;      // from those before it on the track
    double mixed = 0;
    bool isShown = false;

    // Scripts may set any scale, also 1 / 0, but the time has to stay a number that goes on.
    static double Scaled(double seconds, float scale) { return std::min(std::max(0.0, seconds * scale), 1e6); }
    double GetDuration() const { return animation ? (**animation).duration : 0; }
    float GetShare() const; // over those before it
    void Move(double seconds);
    void Follow(Pose& pose) const;
    void FindPassed(std::vector<const EventKey*>& passed); // since the last time; null in the list: it came to its end
};

} // namespace Skeleton
