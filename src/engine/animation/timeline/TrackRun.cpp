/*
 * Blends the clips of a figure's animation tracks into one pose for a given time and writes it to
 * the figure's rig. The constructor starts driving the animator and prepares the columns that all
 * clips share, with a mask for each track. `Show` then starts from the pose read at binding and
 * lays the sum of each track over it, in the order of the tracks. Events are looked up apart from
 * that, by the span of time that has passed.
 */
#include "engine/animation/timeline/TrackRun.h"

#include <algorithm>

namespace Engine::Playables {

// Whether the track has a say in where the object itself stands.
static bool PutsObject(const AnimationTrack& track) {
    const auto isPut = [](const Vector3& position, const Quaternion& rotation) {
        return position != Vector3::zero || rotation != Quaternion::identity;
    };
    return isPut(track.position, track.rotation) || std::ranges::any_of(track.clips, [&](const TimelineClip& clip) {
               // The path "" is the object itself, so a clip that animates it counts even without
               // an offset.
               return isPut(clip.position, clip.rotation) || (clip.clip && std::ranges::count(clip.clip->paths, ""));
           });
}

TrackRun::TrackRun(std::vector<Ref<AnimationTrack>> given, Animator& animator, const TrackRun* former)
    : tracks(std::move(given)), animator(&animator), rig(animator.BeginDrive()) {
    std::vector<Ref<AnimationClip>> clips;
    for (const Ref<AnimationTrack>& track : tracks)
        for (const TimelineClip& clip : track->clips) clips.push_back(clip.clip);
    putsObject = std::ranges::any_of(tracks, [](const auto& track) { return PutsObject(*track); });
    columns = std::make_shared<const RigColumns>(clips, putsObject);
    for (const Ref<AnimationTrack>& track : tracks) {
        std::vector<uint8_t>& mask = masks.emplace_back(columns->MaskOf(track->mask));
        if (!putsObject || PutsObject(*track)) continue;
        // Another track places the object, but this one doesn't. Its samples would still hold a
        // place for it, made from `rest`, and would overwrite the other's, so the column is masked
        // out. An empty mask means all columns and has to be written out before one can be
        // cleared.
        if (mask.empty()) mask.assign(columns->Paths().size(), 1);
        mask[0] = 0; // "" is the first path
    }
    // After a rebuild the figure may already have been moved. Taking its present place as the
    // start would add that movement a second time to tracks with `fromStart`.
    start = former ? former->start : RootPose{animator.transform->GetLocalPosition(), animator.transform->GetLocalRotation()};
}

TrackRun::~TrackRun() {
    if (animator) animator->EndDrive();
}

void TrackRun::Show(double time) {
    // Kept between calls and shared by all runs, so calls of `Show` must not overlap.
    static Rig::Pose whole;
    static PoseSum sum;
    if (!animator || !animator->IsActiveAndEnabled()) return;
    Bind();
    whole = before;
    bool hasBegun = false;
    for (size_t i = 0; i < tracks.size(); ++i) {
        if (!tracks[i] || !Add(*tracks[i], time, sum)) continue;
        sum.PutOver(whole, masks[i]);
        hasBegun = true;
    }
    // Before the first clip of all tracks nothing is written, and the figure stays as it is.
    if (hasBegun) rig.Write(whole);
}

void TrackRun::Bind() {
    if (!rig.Bind(*animator->transform, columns)) return;
    rig.Read(before);
    rest = rig.Defaults();
    // Lists 0 to 3 are the rotation and 4 to 6 the position, so this is the identity: a clip that
    // doesn't move the object leaves it where the offsets of track and clip put it.
    if (putsObject)
        for (size_t list = 0; list < Rig::Pose::Scale; ++list) rest.At(list)[0] = list == 3 ? 1 : 0;
}

// Adds up all clips that are on. Where their weights leave room, the last clip before them still shows. False before the first clip.
bool TrackRun::Add(const AnimationTrack& track, double time, PoseSum& sum) const {
    static Rig::Pose pose;
    const TimelineClip* last = nullptr;
    bool isOn = false;
    sum.Clear();
    for (const TimelineClip& clip : track.clips) {
        if (clip.start > time || !clip.clip) continue;
        if (clip.GetEnd() <= time) {
            // Of two that end together, the one listed later wins.
            if (!last || clip.GetEnd() >= last->GetEnd()) last = &clip;
            continue;
        }
        isOn = true;
        Sample(track, clip, time, pose);
        sum.Add(pose, track.WeightAt(time, clip));
    }
    if (last && sum.GetWeight() < 1) {
        Sample(track, *last, std::nextafter(last->GetEnd(), 0.0), pose); // not the beginning of a next cycle
        // If the clips that are on add up to 0.25, the last one fills in 0.75, scaled by its
        // weight at its end. One that has faded out to 0 therefore doesn't come back.
        sum.Add(pose, (1 - sum.GetWeight()) * last->WeightAt(last->GetEnd()));
    }
    return isOn || last;
}

void TrackRun::Sample(const AnimationTrack& track, const TimelineClip& clip, double time, Rig::Pose& pose) const {
    rig.Sample(*clip.clip, clip.clip->Wrap(clip.ToClip(time), clip.GetWrapMode()), rest, pose);
    if (!putsObject) return;
    const auto at = [&](size_t list) -> float& { return pose.At(list)[0]; };
    // Applied from the inside out: the animation's own movement, then the clip's offset, then the
    // track's. The start, if wanted, goes around them all.
    RootPose root = RootPose{track.position, track.rotation} * RootPose{clip.position, clip.rotation} *
                    RootPose{{at(4), at(5), at(6)}, {at(0), at(1), at(2), at(3)}};
    if (track.fromStart) root = start * root;
    at(0) = root.rotation.x, at(1) = root.rotation.y, at(2) = root.rotation.z, at(3) = root.rotation.w;
    at(4) = root.position.x, at(5) = root.position.y, at(6) = root.position.z;
}

void TrackRun::FindEvents(double from, double to, std::vector<Event>& found) const {
    static std::vector<AnimationClip::Passed> passed;
    for (const Ref<AnimationTrack>& track : tracks) {
        if (!track) continue;
        for (const TimelineClip& clip : track->clips) {
            if (!clip.clip || clip.start > to || clip.GetEnd() <= from) continue;
            // `first` and `last` count in lengths of the animation: 1.5 is halfway through its
            // second cycle.
            const double length = clip.clip->length, first = clip.ToClip(from) / length;
            const double last = clip.ToClip(std::min(to, std::nextafter(clip.GetEnd(), 0.0))) / length; // not yet a next cycle
            // The search leaves out its lower bound. If the clip begins within the span, the bound
            // is moved down a little, or an event right at its beginning would be lost.
            clip.clip->FindEvents(from < clip.start ? std::nextafter(first, first - 1) : first, last, clip.GetWrapMode(), passed);
            // Turns the place back into timeline time, the reverse of `ToClip`: start 10, length
            // 2, `clipIn` 1, `timeScale` 2 and place 1.5 give 10 + (3 - 1) / 2 = 11.
            for (const auto& [at, event] : passed)
                found.push_back(
                    {clip.timeScale > 0 ? clip.start + (at * length - clip.clipIn) / clip.timeScale : clip.start, clip.clip, event});
        }
    }
}

} // namespace Engine::Playables
