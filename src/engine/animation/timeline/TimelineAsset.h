#pragma once

#include "engine/animation/AnimationClip.h"

namespace Engine::Playables {

// An animation at its place in a track. Times are in seconds.
struct TimelineClip {
    enum class Loop { AsClip = 0, On = 1, Off = 2 };

    Ref<AnimationClip> clip;
    double start = 0, duration = 0;           // 0: as long as the clip
    double clipIn = 0, timeScale = 1;         // where in the clip it begins, and how fast that runs
    double fadeIn = 0, fadeOut = 0;           // how long its weight rises and falls
    AnimationCurve fadeInCurve, fadeOutCurve; // by which it rises, and falls as seen from the end; without keys softly
    Vector3 position;                         // goes before what the clip does with the object itself
    Quaternion rotation;
    Loop loop = Loop::AsClip;

    double GetEnd() const;
    bool IsOnAt(double time) const { return clip && start <= time && time < GetEnd(); }
    double ToClip(double time) const; // the clip's own, never beyond the end
    WrapMode GetWrapMode() const;
    float WeightAt(double time) const; // by its own fades
    static void Describe(TypeBuilder<TimelineClip>& type);
};
ENGINE_ENUM(TimelineClip::Loop, AsClip, On, Off)

// A row of a timeline. Players bind objects to tracks, and authors do it by the track's name.
class TrackAsset : public Object {
    ENGINE_TYPE(TrackAsset, Object)

public:
    bool muted = false; // with all below it; counts from the next play on
    std::vector<Ref<TrackAsset>> children;

    virtual double GetEnd() const = 0;
};

// Moves one figure. Tracks below it move the same one, each over those before it.
class AnimationTrack : public TrackAsset {
    ENGINE_TYPE(AnimationTrack, TrackAsset)

public:
    std::vector<TimelineClip> clips;
    std::vector<std::string> mask; // bones that it moves with all below them; empty: all
    Vector3 position;              // where the object itself is put, as seen from its parent
    Quaternion rotation;
    bool fromStart = false; // as seen from where it stands at the start

    double GetEnd() const override;
    float WeightAt(double time, const TimelineClip& clip) const; // among those of this track

private:
    void Check() const;
};

// Sends signals to a `SignalReceiver`.
class SignalTrack : public TrackAsset {
    ENGINE_TYPE(SignalTrack, TrackAsset)

public:
    struct Marker {
        double time = 0;
        std::string signal;

        static void Describe(TypeBuilder<Marker>& type);
    };
    std::vector<Marker> markers;

    double GetEnd() const override;

private:
    void Check() const;
};

// The tracks that a `PlayableDirector` plays. All players share them.
class TimelineAsset : public Object {
    ENGINE_TYPE(TimelineAsset, Object)

public:
    std::vector<Ref<TrackAsset>> rootTracks;
    double fixedDuration = 0; // 0: until the last clip or marker ends

    double GetDuration() const;

private:
    void Check() const;
};

} // namespace Engine::Playables
