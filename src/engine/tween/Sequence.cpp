/*
 * Plays tweens and calls on one time line, stop by stop. `Show` takes the position that the base
 * class keeps, walks through the cycles up to it and lets `PlayTo` halt wherever an item starts or
 * ends; `MoveItems` then brings the items to that moment. Calls made on the way may pause, turn or
 * restart the sequence, so `journey` and the course of the outermost tween are compared after
 * them, and a walk that was overtaken stops without touching the new state.
 */
#include "engine/tween/Sequence.h"

#include "engine/platform/Debug.h"
#include "engine/tween/TweenSystem.h"

#include <algorithm>

namespace Tweening {

ENGINE_DESCRIBE(Sequence) {}

static constexpr const char* content = "what a sequence holds";

void Sequence::Insert(double at, Tween& tween) {
    if (&tween == this || !CanChange(content) || !tween.CanChange("the place in a sequence")) return;
    if (tween.loops < 0) {
        Debug::LogWarning("[Sequence]an endless tween plays once in a sequence");
        tween.loops = 1;
    }
    lastStart = Span(at);
    tween.outer = this;
    TweenSystem::hasLeavers = true;
    // The delay becomes part of the place on the time line and is taken from the tween. Inserted
    // at 2 with a delay of 0.5 and a total of 1, it lies from 2.5 to 3.5, while `Join` still
    // refers to 2.
    const double start = Span(lastStart + std::exchange(tween.delay, 0));
    Add({start, Span(start + tween.Total()), &tween, {}});
}

void Sequence::InsertCallback(double at, TweenCallback<> callback) {
    if (!CanChange(content)) return;
    lastStart = Span(at);
    Add({lastStart, lastStart, nullptr, std::move(callback)});
}
void Sequence::PrependCallback(TweenCallback<> callback) {
    if (!CanChange(content)) return;
    lastStart = 0;
    Add({0, 0, nullptr, std::move(callback)}, true);
}

void Sequence::Add(Item item, bool first) {
    length = std::max(length, item.end);
    effort += item.tween ? item.tween->Effort() : 1;
    // `upper_bound` puts an item behind those with the same start, which keeps the order in which
    // they were added.
    items.insert(first ? items.begin() : std::ranges::upper_bound(items, item.start, {}, &Item::start), std::move(item));
}

void Sequence::AppendInterval(float seconds) {
    if (!CanChange(content)) return;
    lastStart = length;
    length = Span(length + Span(seconds));
}
void Sequence::PrependInterval(float seconds) {
    if (!CanChange(content)) return;
    const double gap = Span(seconds);
    lastStart = 0;
    length = Span(length + gap);
    for (Item& item : items) item.start = Span(item.start + gap), item.end = Span(item.end + gap);
}

double Sequence::Bend(double at) const {
    const double part = ease.IsLinear() || length == 0 ? at : length * ease.At(at / CycleLength(), length);
    // An ease such as Back goes beyond its ends, but there is nothing to show outside the time
    // line.
    return std::clamp(part, 0.0, length);
}

void Sequence::Show(Calls calls) {
    const uint32_t mine = journey;
    const Course course = GetCourse();
    const bool forward = isForward;
    const Moment last = GetMoment();
    if (calls != Calls::All) {
        cycle = last.cycle;
        return MoveItems(Bend(last.time), forward != IsReversed(cycle), Calls::None);
    }
    while (cycle != last.cycle) {
        if (!PlayTo(Bend(forward != IsReversed(cycle) ? CycleLength() : 0))) return;
        if (HasLeft(course)) {
            // Stays on the border that was just reached: going forward in cycle 2 with a cycle
            // length of 3, that is 9; going backwards it is 6.
            position = static_cast<double>(cycle + forward) * CycleLength();
            return;
        }
        LeaveOut(last.cycle);
        cycle += forward ? 1 : -1;
        // `Restart` begins again at the other end, so the items are put back there without calls.
        // With `Yoyo` time is already where the next cycle begins.
        if (loopType == LoopType::Restart) MoveItems(forward ? 0 : length, !forward, Calls::None);
        if (journey != mine) return;
    }
    PlayTo(Bend(last.time));
}

// Of the outermost one, which is what calls can pause or turn.
Sequence::Course Sequence::GetCourse() const {
    const Tween* outermost = this;
    while (outermost->outer) outermost = outermost->outer;
    return {outermost->isPlaying, outermost->isBackwards};
}
bool Sequence::HasLeft(const Course& course) const {
    const Course now = GetCourse();
    // Only a change from playing to paused counts, so a paused sequence can still be moved by
    // hand.
    return (course.isPlaying && !now.isPlaying) || course.isBackwards != now.isBackwards;
}

void Sequence::Renew() {
    for (Item& item : items) item.isDue = true;
}

void Sequence::LeaveOut(int64_t last) {
    const int64_t rest = std::abs(last - cycle), most = std::max<int64_t>(MostAtOnce / std::max<int64_t>(effort, 1), 10);
    // The number left out is even, so the direction of the cycles stays right. With an effort of
    // 100, at most 100 cycles remain: from 0 to 301, 200 are skipped.
    if (rest > most) cycle += (rest - most) / 2 * (last > cycle ? 2 : -2); // with `Yoyo` every second one runs backwards
}

// From moment to moment. The present one comes first, as time may turn here or have jumped here: what lies on a moment happens both when
// time comes to it and when it leaves it, but a call only once, until time has been elsewhere.
bool Sequence::PlayTo(double to) {
    const uint32_t mine = journey;
    const Course course = GetCourse();
    const bool forward = to == time ? isForward != IsReversed(cycle) : to > time;
    for (double next = time;; next = NextStop(to)) {
        MoveItems(next, forward, Calls::All);
        if (journey != mine) return false;
        if (time == to) return true;
        // Only with a linear ease can the time be turned back into a position. With others the
        // walk goes on to `to`.
        if (HasLeft(course) && ease.IsLinear()) {
            position = static_cast<double>(cycle) * CycleLength() + (IsReversed(cycle) ? CycleLength() - time : time);
            return false;
        }
    }
}

// Where something starts, ends or is called.
double Sequence::NextStop(double to) const {
    // Stops must lie strictly beyond `time`, or the walk would not get on. With items from 0 to 1
    // and 2 to 3, going from 0.5 to 5 stops at 1, 2, 3 and 5.
    double next = to;
    for (const Item& item : items)
        for (const double stop : {item.start, item.end})
            if (to > time ? stop > time && stop < next : stop < time && stop > next) next = stop;
    return next;
}

// If a call takes over, it finds the items behind it at their former time, and the tween that made the call perhaps still on its way.
void Sequence::MoveItems(double to, bool forward, Calls calls) {
    const uint32_t mine = journey;
    time = to;
    // Backwards the last item goes first, so where two tweens change the same value the earlier
    // one has the last word. `time` is read for each item, as `MoveItem` may set it back.
    for (size_t i = 0; i < items.size() && journey == mine; ++i) MoveItem(items[forward ? i : items.size() - 1 - i], time, forward, calls);
}

void Sequence::MoveItem(Item& item, double to, bool forward, Calls calls) {
    const bool isHere = item.start <= to && to <= item.end;
    // A played visit uses up `isDue`, and being elsewhere or jumping sets it again. A call at 2
    // thus happens on arrival, not again when the next step sets out from 2.
    const bool isNew = std::exchange(item.isDue, !isHere || calls != Calls::All) && isHere;
    if (item.tween) {
        Tween& tween = *item.tween;
        if (isNew) tween.Renew();
        const double at = to >= item.end ? tween.Total() : std::max(to - item.start, 0.0);
        const bool isBehind = isHere ? forward : to > item.end, isAtEdge = at == 0 || at == tween.Total();
        const bool isThere = isAtEdge ? tween.IsAt(at, isBehind) && !isNew : std::abs(tween.position - at) < 1e-12;
        if (isThere && !tween.isOnItsWay) return;
        const uint32_t mine = journey;
        tween.MoveTo(at, isBehind, calls);
        if (journey == mine && tween.isActive && tween.position != at)
            time = item.start + tween.position; // its call has paused or turned all
    } else if (isNew && calls == Calls::All) {
        Call(item.callback);
    }
}

bool Sequence::EndWithTarget() {
    bool hasTweens = false, isLeft = true;
    for (size_t i = 0; i < items.size(); ++i) { // calls may add some
        if (!items[i].tween) continue;
        hasTweens = true;
        // `&=` does not cut short, so each tween is asked even after one that goes on.
        isLeft &= items[i].tween->EndWithTarget();
    }
    isLeft &= hasTweens;
    if (isLeft && !outer && (loops < 0 || !isPlaying)) Kill();
    return Tween::EndWithTarget() || isLeft;
}

void Sequence::OnKilled() {
    for (const Item& item : items)
        if (item.tween) item.tween->Kill();
}

void Sequence::Sweep() {
    for (const Item& item : items)
        if (item.tween) item.tween->Sweep();
    Tween::Sweep();
}

void Sequence::Release() {
    Tween::Release();
    items.clear();
}

} // namespace Tweening
