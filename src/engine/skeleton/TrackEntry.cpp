/*
 * Keeps the clock of one animation on a track and derives a pose, a share in the mix and the
 * passed events from it. `Move` uses up `Delay` first, then advances `mixed` in plain seconds and
 * `time` in scaled ones. `FindPassed` brings `told` up to `time`, so asking again without a change
 * of time finds nothing new.
 */
#include "engine/skeleton/TrackEntry.h"

namespace Skeleton {

ENGINE_DESCRIBE(Event) {}
ENGINE_DESCRIBE(TrackEntry) {}

void TrackEntry::SetTrackTime(float seconds) {
    time = told = std::max(0.0f, seconds);
    // Keys that lie exactly on the new time are still to be reported.
    isAtStart = true;
}

void TrackEntry::Reset() {
    DropListeners();
    Loop = false;
    Delay = 0;
    TimeScale = 1;
    animation.reset();
    SetTrackTime(0);
}

float TrackEntry::GetShare() const {
    if (Delay > 0) return 0;
    return mixed < mixSeconds ? static_cast<float>(mixed / mixSeconds) : 1;
}

void TrackEntry::Move(double seconds) {
    const double waiting = std::min(seconds, std::max(0.0, double{Delay}));
    Delay -= static_cast<float>(waiting);
    seconds -= waiting;
    mixed += seconds;
    time += Scaled(seconds, TimeScale);
}

void TrackEntry::Follow(Pose& pose) const {
    if (!animation) return;
    const double duration = GetDuration(), at = Loop && duration > 0 ? std::fmod(time, duration) : std::min(time, duration);
    pose.Follow(**animation, static_cast<float>(at));
}

// Finds the events that were passed since the last call, in order, each at most once.
void TrackEntry::FindPassed(std::vector<const EventKey*>& passed) {
    passed.clear();
    if (Delay > 0 || !animation) return;
    const bool hasStart = std::exchange(isAtStart, false);
    const double from = std::exchange(told, time), duration = GetDuration();
    const auto add = [&](double after, double until, bool includesStart) {
        for (const EventKey& key : (**animation).events)
            if (key.time <= until && (includesStart ? key.time >= after : key.time > after)) passed.push_back(&key);
    };
    if (!Loop || duration <= 0) {
        add(from, std::min(time, duration), hasStart);
        if (time >= duration && (from < duration || hasStart)) passed.push_back(nullptr);
        return;
    }
    const double formerRound = std::floor(from / duration), round = std::floor(time / duration), former = from - formerRound * duration,
                 now = time - round * duration;
    if (round == formerRound) return add(former, now, hasStart);
    add(former, duration, hasStart);
    passed.push_back(nullptr);
    // With a duration of 2, going from 1.5 to 2.5 takes the keys after 1.5, null, then those from
    // 0 to 0.5. Going from 1.5 to 6.5 passes whole rounds, so this part ends at 1.5 and null still
    // comes once.
    add(0, round > formerRound + 1 ? former : std::min(former, now), true);
}

} // namespace Skeleton
