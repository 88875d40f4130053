/*
 * Moves a scroller's position to a cell, at once or eased over time, and lets it come to rest at
 * one. `FindJump` works out the position and `TweenPosition` goes there, after ending the tween
 * before. A snap is such a jump between `BeginSnap`, which switches the scroll view's inertia off,
 * and `StopSnapping`, which gives it back. Callbacks run in between and may begin a tween or empty
 * the list, so the order of the steps matters.
 */
#include "engine/platform/Time.h"
#include "engine/tween/Easing.h"
#include "ui/lists/TarvelScroller.h"

#include <algorithm>

// How a scroller jumps and snaps.

namespace TarvelUI::TarvelScroller {

// Runs from 0 to 1 but overshoots on the way: 0.5 already gives about 1.05. The part must not
// exceed 1, since the power of a negative base would be no number.
static float Spring(float part) {
    const float swing = std::sin(part * Maths::pi * (0.2f + 2.5f * part * part * part)) * std::pow(1 - part, 2.2f);
    return (swing + part) * (1 + 1.2f * (1 - part));
}

float TarvelScroller::Ease(TweenType type, float start, float end, float part) {
    using enum Tweening::Ease;
    // The number of the type is the index, so the order has to stay that of `TweenType`.
    static constexpr Tweening::Ease eases[] = {
        Linear,     Linear,    Linear,   InQuad,     OutQuad,     InOutQuad, InCubic,   OutCubic,  InOutCubic, InQuart,    OutQuart,
        InOutQuart, InQuint,   OutQuint, InOutQuint, InSine,      OutSine,   InOutSine, InExpo,    OutExpo,    InOutExpo,  InCirc,
        OutCirc,    InOutCirc, InBounce, OutBounce,  InOutBounce, InBack,    OutBack,   InOutBack, InElastic,  OutElastic, InOutElastic};
    if (type == TweenType::spring) return start + (end - start) * Spring(Maths::Clamp01(part));
    if (type == TweenType::linear) return Maths::Lerp(start, end, part);
    const auto number = static_cast<size_t>(type);
    const Tweening::Ease ease = number < std::size(eases) ? eases[number] : Linear; // scripts may give any
    const Tweening::Easing easing = type >= TweenType::easeInElastic ? Tweening::Easing(ease, 1, 0.3f) : Tweening::Easing(ease);
    return start + (end - start) * static_cast<float>(easing.At(part, 1));
}

// Jumps.

float TarvelScroller::FindJump(int dataIndex, float scrollerOffset, float cellOffset, bool useSpacing) const {
    dataIndex = std::clamp(dataIndex, -1, static_cast<int>(extents.size())); // scripts may give any
    float offset = -scrollerOffset * GetScrollRectSize();
    if (cellOffset != 0 && dataIndex >= 0 && dataIndex < count) {
        const Extent& extent = extents[static_cast<size_t>(dataIndex)];
        // An inner cell has a gap on both sides. With a cell of 100, gaps of 10 and a `cellOffset`
        // of 0.5 it adds 60, and the spacing taken off at the end leaves 50, the cell's middle.
        const float gaps = !useSpacing ? 0 : dataIndex > 0 && dataIndex < count - 1 ? 2 * spacing : spacing;
        offset += (extent.end - extent.start + gaps) * cellOffset;
    }
    const auto positionOf = [&](int cellIndex) { return GetScrollPositionForCellViewIndex(cellIndex, CellViewPositionEnum::Before); };
    float target = positionOf(dataIndex) + offset;
    // Copies lie `count` apart: with 5 cells and 15 extents, data index 2 is also at 7 and 12. On
    // a tie the later one wins.
    for (int copy = dataIndex + count; loop && count > 0 && copy < std::ssize(extents); copy += count) // the nearest of its copies
        if (const float other = positionOf(copy) + offset; std::abs(other - scrollPosition) <= std::abs(target - scrollPosition))
            target = other;
    const float end = positionOf(static_cast<int>(extents.size()) - 1);
    target = std::clamp(target, 0.0f, end);
    return useSpacing ? std::clamp(target - spacing, 0.0f, end) : target;
}

void TarvelScroller::JumpToDataIndex(int dataIndex, float scrollerOffset, float cellOffset, bool useSpacing, TweenType tweenType,
                                     float tweenTime, const Sys::Action<>& jumpComplete, bool isLimitPos) {
    OnceLoaded([=, this, seconds = IsAwake() ? tweenTime : 0] {
        if (count > 0 && GetStartDataIndex() == 0 && GetEndDataIndex() == count - 1) return Raise(jumpComplete);
        const float target = FindJump(dataIndex, scrollerOffset, cellOffset, useSpacing);
        TweenPosition(tweenType, seconds, isLimitPos ? std::min(target, GetScrollSize()) : target, jumpComplete);
    });
}

// Unlike `JumpToDataIndex`, it moves even if the first and the last cell are both in use, and may
// go past `GetScrollSize()`.
void TarvelScroller::JumpToDataIndexForce(int dataIndex, float scrollerOffset, float cellOffset, bool useSpacing, TweenType tweenType,
                                          float tweenTime, const Sys::Action<>& jumpComplete) {
    OnceLoaded([=, this, seconds = IsAwake() ? tweenTime : 0] {
        TweenPosition(tweenType, seconds, FindJump(dataIndex, scrollerOffset, cellOffset, useSpacing), jumpComplete);
    });
}

void TarvelScroller::TweenPosition(TweenType type, float seconds, float end, const Sys::Action<>& complete) {
    // Has to come before the new callback is stored, or it would raise that one in place of the
    // former.
    MakeWay();
    if (type != TweenType::immediate && seconds > 0 && IsActiveAndEnabled()) {
        SetLinearVelocity(0);
        isTweening = true;
        tweenEnd = end;
        tweenComplete = complete;
        tween = StartRoutine(Tween(type, seconds, scrollPosition, end));
        return Raise(scrollerTweeningChanged, this, true);
    }
    GoTo(end);
    Raise(complete);
    Raise(scrollerTweeningChanged, this, false);
}

Routine TarvelScroller::Tween(TweenType type, float seconds, float start, float end) {
    for (float time = 0; time < seconds; time += Time::GetUnscaledDeltaTime()) {
        float position = Ease(type, start, end, time / seconds);
        // Only the position shown is shifted by a loop length; `start` and `end` stay, so the
        // easing runs on evenly.
        if (loop && end > start && position > loopStart + loopLength) position -= loopLength;
        if (loop && end < start && position < loopStart - room) position += loopLength;
        GoTo(position);
        co_await NextFrame();
    }
    GoTo(end);
    EndTween();
}

void TarvelScroller::EndTween() {
    if (!isTweening) return;
    // The callback is taken out and the tween stopped first, so that the callback may begin
    // another one. In that case the end is not reported below.
    const auto complete = std::exchange(tweenComplete, {});
    StopTween();
    Raise(complete);
    if (!isTweening) Raise(scrollerTweeningChanged, this, false);
}

void TarvelScroller::MakeWay() {
    EndTween();
    StopTween(); // another that the caller of the first has begun: what follows was asked for later
}

void TarvelScroller::StopTween() {
    if (!isTweening) return;
    isTweening = false;
    tween.Stop();
    StopSnapping();
}

// Snapping.

bool TarvelScroller::BeginSnap() {
    if (count > 0) EndTween(); // whose callback may empty the list
    if (count == 0) return false;
    SetLinearVelocity(0);
    isSnapDue = false;
    stillTime = 0;
    // Saved only if no snap is under way: otherwise the false set here would be saved, and
    // `StopSnapping` would leave inertia off.
    if (!std::exchange(isSnapping, true)) inertia = std::exchange(scrollRect->inertia, false);
    return true;
}

void TarvelScroller::StopSnapping() {
    if (std::exchange(isSnapping, false) && scrollRect) scrollRect->inertia = inertia;
}

void TarvelScroller::Snap() { SnapFrom(0); }

// Snaps to a cell. `way` is how far the content has glided since it slowed down enough to snap.
void TarvelScroller::SnapFrom(float way) {
    if (!BeginSnap()) return;
    if (snapJumpToCenter) {
        const Vector3 middle = container->InverseTransformPoint(transform->GetPosition());
        const auto distance = [&](const Ref<TarvelScrollerCellView>& cell) {
            if (!cell) return INFINITY; // somebody has destroyed it
            const Vector3 place = cell->transform->GetLocalPosition();
            return std::abs(Along({place.x - middle.x, place.y - middle.y}) - way);
        };
        const auto nearest = std::ranges::min_element(live, {}, distance);
        // Aims one cell before the nearest: the third live cell with `first` at 4 gives 5 in a
        // list of 10, and listeners hear 6. The remainder keeps its sign, so cell 0 gives -1
        // there: listeners hear 0, and the snap goes to 0.
        snapDataIndex = (static_cast<int>(nearest - live.begin()) + first - 1) % count;
        Raise(snapJumpToCenterScrolled, this, snapDataIndex + 1);
        snapDataIndex = std::max(snapDataIndex, 0);
    } else {
        // Takes the glide back, so that the cell is chosen where the list slowed down. The signs
        // differ because a growing position moves a column's content up but a row's to the left.
        const float position = scrollPosition - (IsVertical() ? way : -way);
        snapCellIndex = GetCellViewIndexAtPosition(position + GetScrollRectSize() * Maths::Clamp01(snapWatchOffset));
        snapDataIndex = snapCellIndex % count;
    }
    JumpToSnap(snapTweenType, snapTweenTime);
}

void TarvelScroller::SnapTest(int dataIndex) {
    if (!BeginSnap()) return;
    snapCellIndex = GetCellViewIndexAtPosition(scrollPosition + GetScrollRectSize() * Maths::Clamp01(snapWatchOffset));
    snapDataIndex = dataIndex;
    JumpToSnap(snapTweenType, snapTweenTime);
}

void TarvelScroller::JumpToCellIndex(int cellIndex, TweenType tweenType, float tweenTime) {
    if (live.empty() || !BeginSnap()) return;
    // An index before the last live cell leads to the beginning: with 6 live cells, 3 gives 0 and
    // 5 gives 5.
    snapDataIndex = cellIndex < std::ssize(live) - 1 ? 0 : std::min(cellIndex, count - 1);
    JumpToSnap(tweenType, tweenTime);
}

// Never jumps past the end: the list would spring back and snap again, for ever.
void TarvelScroller::JumpToSnap(TweenType type, float seconds) {
    const float target = FindJump(snapDataIndex, snapJumpToOffset, snapCellCenterOffset, snapUseCellSpacing);
    TweenPosition(type, seconds, std::min(target, GetScrollSize()), Bind<&TarvelScroller::FinishSnap>(*this));
}

void TarvelScroller::FinishSnap() {
    // Needed after a jump made at once, where no `StopTween` has done it.
    StopSnapping();
    const auto found = std::ranges::find_if(live, [&](const auto& cell) { return cell && cell->dataIndex == snapDataIndex; });
    Raise(scrollerSnapped, this, snapCellIndex, snapDataIndex, found == live.end() ? nullptr : found->Get());
}

// Snaps a list that was stopped, by a finger or by its end.
void TarvelScroller::SnapWhenStill() {
    constexpr float stillness = 0.1f; // seconds
    // Scrolling restarts the wait. With frames of 0.03 seconds the fourth still one snaps, and
    // `BeginSnap` clears `isSnapDue`, so that it does not repeat.
    if (std::exchange(hasScrolled, false))
        stillTime = 0;
    else if (snapping && isSnapDue && !isSnapping && !isScrolling && !scrollRect->IsDragged() && GetLinearVelocity() == 0) {
        stillTime += Time::GetDeltaTime();
        if (stillTime >= stillness) Snap();
    }
}

} // namespace TarvelUI::TarvelScroller
