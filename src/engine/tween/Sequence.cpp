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
    tween.isInside = true;
    TweenSystem::hasLeavers = true;
    const double start = lastStart + std::exchange(tween.delay, 0);
    Add({start, start + tween.Total(), &tween, {}});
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
    items.insert(first ? items.begin() : std::ranges::upper_bound(items, item.start, {}, &Item::start), std::move(item));
}

void Sequence::AppendInterval(float seconds) {
    if (!CanChange(content)) return;
    lastStart = length;
    length += Span(seconds);
}
void Sequence::PrependInterval(float seconds) {
    if (!CanChange(content)) return;
    const double gap = Span(seconds);
    lastStart = 0;
    length += gap;
    for (Item& item : items) item.start += gap, item.end += gap;
}

void Sequence::Begin() {
    for (const Item& item : items) stops.insert(stops.end(), {item.start, item.end});
    std::ranges::sort(stops);
    stops.erase(std::ranges::unique(stops).begin(), stops.end());
}

double Sequence::Bend(double at) const {
    const double part = ease.IsLinear() || length == 0 ? at : length * ease.At(at / CycleLength(), length);
    return std::clamp(part, 0.0, length);
}

void Sequence::Show(double from, Calls calls) {
    const uint32_t mine = journey;
    const Course course = {isPlaying, isBackwards};
    const bool forward = position >= from;
    const Moment last = MomentOf(position, forward);
    if (calls != Calls::All) {
        cycle = position > 0 ? last.cycle : Outside;
        MoveItems(Bend(last.time), Calls::None);
        return;
    }
    while (cycle != last.cycle) {
        if (cycle != Outside) {
            if (!PlayTo(Bend(forward != IsReversed(cycle) ? CycleLength() : 0))) return;
            if (HasLeft(course)) {
                position = static_cast<double>(cycle + forward) * CycleLength();
                return;
            }
            LeaveOut(last.cycle);
        }
        Enter(forward);
        if (journey != mine) return;
    }
    PlayTo(Bend(last.time));
}

void Sequence::LeaveOut(int64_t last) {
    const int64_t rest = std::abs(last - cycle), most = std::max<int64_t>(MostAtOnce / std::max<int64_t>(effort, 1), 10);
    if (rest > most) cycle += (rest - most) / 2 * (last > cycle ? 2 : -2); // with `Yoyo` every second one runs backwards
}

void Sequence::Enter(bool forward) {
    const bool isFirst = cycle == Outside;
    cycle = isFirst ? 0 : cycle + (forward ? 1 : -1);
    if (!isFirst && loopType == LoopType::Yoyo) return;
    if (!isFirst) MoveItems(forward ? 0 : length, Calls::None);
    time = forward ? -1 : length + 1; // so what lies on the border happens again
    for (Item& item : items) item.time = time;
}

bool Sequence::PlayTo(double to) {
    const uint32_t mine = journey;
    const Course course = {isPlaying, isBackwards};
    while (time != to) {
        MoveItems(NextStop(to), Calls::All);
        if (journey != mine) return false;
        if (HasLeft(course) && time != to && ease.IsLinear()) {
            position = static_cast<double>(cycle) * CycleLength() + (IsReversed(cycle) ? CycleLength() - time : time);
            return false;
        }
    }
    return true;
}

double Sequence::NextStop(double to) const {
    if (to > time) {
        const auto next = std::ranges::upper_bound(stops, time);
        return next == stops.end() ? to : std::min(*next, to);
    }
    const auto next = std::ranges::lower_bound(stops, time);
    return next == stops.begin() ? to : std::max(*std::prev(next), to);
}

// Moves all items between their time and the new one. If a call takes over on the way, it finds those that have not had their turn at the
// former time, and the one that made the call perhaps still on its way.
void Sequence::MoveItems(double to, Calls calls) {
    const uint32_t mine = journey;
    const bool isInOrder = to >= time;
    for (size_t i = 0; i < items.size() && journey == mine; ++i) {
        Item& item = items[isInOrder ? i : items.size() - 1 - i];
        const double from = std::exchange(item.time, to);
        const bool forward = to >= from;
        const bool isMet = forward ? item.start <= to && from < item.end : item.end >= to && from > item.start;
        if ((isMet && from != to) || (item.tween && item.tween->isOnItsWay)) MoveItem(item, to, forward, calls);
    }
    if (journey == mine) time = to;
}

void Sequence::MoveItem(Item& item, double to, bool forward, Calls calls) {
    if (item.tween) {
        Tween& tween = *item.tween;
        const double total = tween.Total();
        if (total == 0 && !forward) tween.position = 1; // it has to come from somewhere to show its start
        tween.MoveTo(to >= item.end ? total : std::max(to - item.start, 0.0), calls);
    } else if (calls == Calls::All) {
        Call(item.callback);
    }
}

bool Sequence::EndWithTarget() {
    bool hasTweens = false, isLeft = true;
    for (size_t i = 0; i < items.size(); ++i) { // calls may add some
        if (!items[i].tween) continue;
        hasTweens = true;
        isLeft &= items[i].tween->EndWithTarget();
    }
    isLeft &= hasTweens;
    if (isLeft && !isInside && (loops < 0 || !isPlaying)) Kill();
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
