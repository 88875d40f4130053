/*
 * Works out when clips, tracks and whole timelines end, how much a clip counts at a given time,
 * and which moment of its animation that time falls on. A timeline's length is the latest end
 * found in its tree of tracks, unless a fixed one is set. The checks run after restoring and raise
 * on times, poses or trees that the arithmetic and the recursive walks here couldn't cope with.
 */
#include "engine/animation/timeline/TimelineAsset.h"

#include <algorithm>
#include <set>

namespace Engine::Playables {

void TimelineClip::Describe(TypeBuilder<TimelineClip>& type) {
    type.Field("clip", &TimelineClip::clip)
        .Field("start", &TimelineClip::start)
        .Field("duration", &TimelineClip::duration)
        .Field("clipIn", &TimelineClip::clipIn)
        .Field("timeScale", &TimelineClip::timeScale)
        .Field("fadeIn", &TimelineClip::fadeIn)
        .Field("fadeOut", &TimelineClip::fadeOut)
        .Field("fadeInCurve", &TimelineClip::fadeInCurve)
        .Field("fadeOutCurve", &TimelineClip::fadeOutCurve)
        .Field("position", &TimelineClip::position)
        .Field("rotation", &TimelineClip::rotation)
        .Field("loop", &TimelineClip::loop);
}

double TimelineClip::GetEnd() const {
    if (duration > 0) return start + duration;
    // What is left of the animation after `clipIn`, at the clip's speed: start 3, length 5,
    // `clipIn` 1 and `timeScale` 2 give 3 + 4 / 2 = 5. Without an animation or with a speed of 0
    // it ends where it starts, and so is never on.
    return clip && timeScale > 0 ? start + std::max(clip->length - clipIn, 0.0) / timeScale : start;
}

// With start 3, `clipIn` 1 and `timeScale` 2, time 4 falls on second 3 of the animation. Times
// before the start give `clipIn`.
double TimelineClip::ToClip(double time) const { return clipIn + (std::clamp(time, start, GetEnd()) - start) * timeScale; }

WrapMode TimelineClip::GetWrapMode() const {
    if (loop == Loop::Off) return WrapMode::ClampForever;
    // `On` changes only an animation that doesn't loop by itself. `clip` is read here, so callers
    // must have tested it for null.
    return loop == Loop::On && !clip->IsLooping() ? WrapMode::Loop : clip->wrapMode;
}

float TimelineClip::WeightAt(double time) const {
    const auto part = [](double passed, double whole, const AnimationCurve& curve) {
        // Within the clip, a fade of length 0 leaves here, before the division by it. Without
        // keys, a quarter of a fade gives 0.25 * 0.25 * 2.5, about 0.16.
        if (!(passed < whole)) return 1.0f;
        const float x = static_cast<float>(std::max(passed, 0.0) / whole);
        return curve.keys.empty() ? x * x * (3 - 2 * x) : Maths::Clamp01(curve.Evaluate(x));
    };
    return part(time - start, fadeIn, fadeInCurve) * part(GetEnd() - time, fadeOut, fadeOutCurve);
}

ENGINE_DESCRIBE(TrackAsset) { type.Field("muted", &TrackAsset::muted).Field("children", &TrackAsset::children); }

ENGINE_DESCRIBE(AnimationTrack) {
    type.Field("clips", &AnimationTrack::clips)
        .Field("mask", &AnimationTrack::mask)
        .Field("position", &AnimationTrack::position)
        .Field("rotation", &AnimationTrack::rotation)
        .Field("fromStart", &AnimationTrack::fromStart)
        .AfterRestore<&AnimationTrack::Check>();
}

double AnimationTrack::GetEnd() const {
    double end = 0;
    for (const TimelineClip& clip : clips) end = std::max(end, clip.GetEnd());
    return end;
}

// A clip that doesn't fade out itself gives way to later ones, in whatever order the track lists them. Otherwise the figure would still be
// halfway to the next clip when this one ends, and leap. Of two that begin together the second one counts as later.
float AnimationTrack::WeightAt(double time, const TimelineClip& clip) const {
    float weight = clip.WeightAt(time);
    if (clip.fadeOut > 0) return weight;
    for (const TimelineClip& other : clips) {
        // The tie is settled by address, so `clip` has to be an element of `clips` and not a copy.
        const bool isLater = other.start > clip.start || (other.start == clip.start && &other > &clip);
        // While a later clip has risen to 0.3, this one keeps 0.7 of its weight, and the two add
        // up to 1.
        if (isLater && other.IsOnAt(time)) weight *= 1 - other.WeightAt(time);
    }
    return weight;
}

// NaN fails the comparisons, so it is refused like infinity.
static bool IsTime(double seconds) { return seconds >= 0 && seconds < 1e9; }

// Raises unless all times run forwards and all rotations have length 1.
void AnimationTrack::Check() const {
    const auto isPose = [](const Vector3& position, const Quaternion& rotation) {
        // Compares the squared length, which lets rounding errors of about half a percent in the
        // length pass.
        return std::isfinite(Maths::Dot(position, position)) && std::abs(Maths::Dot(rotation, rotation) - 1) < 0.01f;
    };
    const auto isSound = [&](const TimelineClip& clip) {
        return std::ranges::all_of(std::array{clip.start, clip.duration, clip.clipIn, clip.timeScale, clip.fadeIn, clip.fadeOut},
                                   &IsTime) &&
               isPose(clip.position, clip.rotation);
    };
    if (!isPose(position, rotation) || !std::ranges::all_of(clips, isSound))
        throw std::runtime_error("the track " + name + " has a time below 0 or a place that is none");
}

void SignalTrack::Marker::Describe(TypeBuilder<Marker>& type) { type.Field("time", &Marker::time).Field("signal", &Marker::signal); }

ENGINE_DESCRIBE(SignalTrack) { type.Field("markers", &SignalTrack::markers).AfterRestore<&SignalTrack::Check>(); }

// `max` must not be called on an empty range.
double SignalTrack::GetEnd() const { return markers.empty() ? 0 : std::ranges::max(markers, {}, &Marker::time).time; }

void SignalTrack::Check() const {
    if (!std::ranges::all_of(markers, &IsTime, &Marker::time)) throw std::runtime_error("the track " + name + " has a time below 0");
}

ENGINE_DESCRIBE(TimelineAsset) {
    type.Field("rootTracks", &TimelineAsset::rootTracks)
        .Field("fixedDuration", &TimelineAsset::fixedDuration)
        .AfterRestore<&TimelineAsset::Check>();
}

static double EndOf(const std::vector<Ref<TrackAsset>>& tracks) {
    double end = 0;
    // Muted tracks count too, so muting one doesn't shorten the timeline.
    for (const Ref<TrackAsset>& track : tracks)
        if (track) end = std::max({end, track->GetEnd(), EndOf(track->children)});
    return end;
}

double TimelineAsset::GetDuration() const { return fixedDuration > 0 ? fixedDuration : EndOf(rootTracks); }

// A track that stands in two places may stand below itself. Then a walk through the tree would never end.
static void CheckTree(const std::vector<Ref<TrackAsset>>& tracks, int depth, std::set<const void*>& seen) {
    for (const Ref<TrackAsset>& track : tracks) {
        if (!track) continue;
        // `seen` covers the whole tree, not just the path down to here, so a track listed twice
        // under different parents is refused as well. Roots have depth 0; the limit keeps the
        // recursion shallow, here and in `EndOf`.
        if (depth > 20 || !seen.insert(track.Address()).second)
            throw std::runtime_error("the track " + track->name + " has no place of its own");
        CheckTree(track->children, depth + 1, seen);
    }
}

void TimelineAsset::Check() const {
    std::set<const void*> seen;
    if (!IsTime(fixedDuration)) throw std::runtime_error("the timeline's duration is below 0");
    CheckTree(rootTracks, 0, seen);
}

} // namespace Engine::Playables
