/*
 * Plays animations on numbered tracks and blends them into one pose. Setting one puts an entry at
 * the end of its track. `Apply` makes the pose from the lowest track up, queues what has happened
 * and lets go of entries that are wholly covered. Apart from `Start`, which is raised at once,
 * listeners are called from that queue after the work on the tracks is done, so they may set
 * animations without disturbing it.
 */
#include "engine/skeleton/AnimationState.h"

#include "engine/platform/Debug.h"

#include <algorithm>

namespace Skeleton {

ENGINE_DESCRIBE(AnimationState) {}

Ref<TrackEntry> AnimationState::SetAnimation(int track, const std::string& name, bool loop) {
    const int place = data->FindAnimation(name);
    if (place < 0) throw std::invalid_argument(data->name + " has no animation \"" + name + "\"");
    const Ref<TrackEntry> entry = New<TrackEntry>();
    entry->animation = {data, place};
    entry->Loop = loop;
    entry->mixSeconds = data->defaultMix;
    return Set(track, entry);
}

Ref<TrackEntry> AnimationState::SetEmptyAnimation(int track, float mixSeconds) {
    const Ref<TrackEntry> entry = New<TrackEntry>();
    entry->mixSeconds = mixSeconds;
    return Set(track, entry);
}

Ref<TrackEntry> AnimationState::Set(int number, const Ref<TrackEntry>& entry) {
    // The search needs `tracks` sorted by number, and inserting at the place it finds keeps them
    // so: with tracks 0 and 2, track 1 goes between them and is also blended between them.
    auto track = std::ranges::lower_bound(tracks, number, {}, &Track::number);
    if (track == tracks.end() || track->number != number) track = tracks.insert(track, {number, {}});
    auto& entries = track->entries;
    if (!entries.empty() && !entries.back()->isShown) { // nobody has seen that one
        EndEntry(entries.back());
        entries.pop_back();
    }
    entries.push_back(entry);
    // Comes last, as a listener may set an animation itself. That can move the list of tracks in
    // memory, and `track` and `entries` would then be stale.
    Raise(Start, entry.Get());
    return entry;
}

// Time.

void AnimationState::Update(float seconds) { Move(seconds, false); }
void AnimationState::UpdateFrame(float seconds) { Move(seconds, true); }

void AnimationState::Move(double seconds, bool showsStarts) {
    seconds = TrackEntry::Scaled(seconds, TimeScale);
    for (const Track& track : tracks)
        for (const Ref<TrackEntry>& entry : track.entries)
            if (entry->isShown || !showsStarts) entry->Move(seconds);
}

// Poses.

void AnimationState::ShowOn(Pose& pose) {
    pose.Rest(*data);
    for (const Track& track : tracks) {
        // Each entry starts from what the lower tracks gave, not from the entry before it, so what
        // it leaves alone stays as on those tracks.
        below = pose;
        bool isFirst = true;
        for (const Ref<TrackEntry>& entry : track.entries) {
            next = below;
            entry->Follow(next);
            // The first entry without a delay counts whole, whatever its share, as its track holds
            // nothing older to blend from. The others go by their share.
            pose.Mix(next, std::exchange(isFirst, false) && entry->Delay <= 0 ? 1 : entry->GetShare());
        }
    }
}

void AnimationState::Apply(Figure& figure) {
    ShowOn(figure.pose);
    for (Track& track : tracks) {
        for (const Ref<TrackEntry>& entry : track.entries) {
            entry->isShown = true;
            NoteEvents(entry);
        }
        DropPassed(track);
    }
    std::erase_if(tracks, [](const Track& track) { return track.entries.empty(); });

    const Ref<AnimationState> self(this); // a listener may let go of it
    // The count goes down and the call leaves the queue before the listener runs, as that one may
    // add calls or drop them all. `DropCalls` sets `due` to 0, which ends this loop. With 3 calls
    // waiting and 2 added meanwhile, 3 are made and 2 stay.
    for (due = calls.size(); due > 0;) {  // what listeners cause meanwhile waits for the next frame, as it may go on without end
        --due;
        const Call call = std::move(calls.front());
        calls.pop_front();
        if (call.event)
            Raise(call.listener->Event, call.entry.Get(), call.event.Get());
        else
            Raise(call.listener->*call.what, call.entry.Get());
        if (call.what == &TrackEvents::Dispose) call.entry->DropListeners();
    }
}

void AnimationState::Release() {
    DropCalls();
    DropListeners();
    for (const Track& track : tracks)
        for (const Ref<TrackEntry>& entry : track.entries) entry->DropListeners();
}

// Calls.

void AnimationState::DropCalls() {
    due = 0;
    // These entries have left their tracks, so `Release` would not find them there; their
    // listeners have to go here.
    for (const Call& call : std::exchange(calls, {}))
        if (call.what == &TrackEvents::Dispose) call.entry->DropListeners();
}

void AnimationState::Note(const Ref<TrackEntry>& entry, TrackEntryDelegate TrackEvents::*what, const Ref<::Skeleton::Event>& event) {
    // Listeners of the entry come before those of the state. The call holds a reference, as the
    // entry may have left its track by the time it is made.
    calls.push_back({entry, entry.Get(), what, event});
    calls.push_back({entry, this, what, event});
}

void AnimationState::NoteEvents(const Ref<TrackEntry>& entry) {
    static std::vector<const EventKey*> passed;
    entry->FindPassed(passed);
    // A null key stands for `Complete`. With a key, `Apply` sees the event first and raises
    // `Event`, whatever `what` says.
    for (const EventKey* key : passed) Note(entry, &TrackEvents::Complete, key ? New<::Skeleton::Event>(key->name) : nullptr);
}

void AnimationState::EndEntry(const Ref<TrackEntry>& entry) {
    constexpr size_t mostWaiting = 1000;
    // One ended entry adds four calls, two for `End` and two for `Dispose`, so 250 of them fill an
    // empty queue. From then on entries end silently, and each state logs the error once.
    if (calls.size() >= mostWaiting) { // else they could double in each frame
        if (!std::exchange(hasWarned, true))
            Debug::LogError("[AnimationState]" + data->name +
                            " ends too many animations to tell of: a listener to End that sets two of them ends the first one at once");
        return entry->DropListeners();
    }
    Note(entry, &TrackEvents::End);
    Note(entry, &TrackEvents::Dispose);
}

// Ends the entries of which nothing is seen any more.
void AnimationState::DropPassed(Track& track) {
    auto& entries = track.entries;
    size_t gone = 0;
    // Goes on to the end, as the last entry with a full share decides. If that is the second of
    // three, `gone` is 1 and only the first ends; if it has no animation it ends too, and `gone`
    // is 2. A track left empty is removed by `Apply`.
    for (size_t i = 0; i < entries.size(); ++i)
        if (entries[i]->GetShare() == 1) gone = entries[i]->animation ? i : i + 1;
    for (size_t i = 0; i < gone; ++i) EndEntry(entries[i]);
    entries.erase(entries.begin(), entries.begin() + static_cast<ptrdiff_t>(gone));
}

} // namespace Skeleton
